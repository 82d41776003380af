# One folder that runs from any writable place: bin/, lib/ and Resources/. `cpack` makes an archive of it.
if(CMAKE_INSTALL_PREFIX_INITIALIZED_TO_DEFAULT)
    set(CMAKE_INSTALL_PREFIX ${CMAKE_BINARY_DIR}/site-toolkit CACHE PATH "Where the program's folder goes" FORCE)
endif()

set(INSTALLED site-toolkit KavrixSDK KXDisplay)
foreach(library core ui shell images)
    get_target_property(type ${library} TYPE)
    if(type STREQUAL SHARED_LIBRARY)
        list(APPEND INSTALLED ${library})
    endif()
endforeach()
# A library path that changes with the installation ends in ":" before, which stands for the working folder.
set_target_properties(${INSTALLED} PROPERTIES BUILD_WITH_INSTALL_RPATH ON)
install(TARGETS ${INSTALLED} RUNTIME DESTINATION bin LIBRARY DESTINATION lib)
install(DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/samples DESTINATION bin)
install(DIRECTORY ${CMAKE_BINARY_DIR}/Resources DESTINATION .)
install(FILES ${CMAKE_SOURCE_DIR}/res/documents/README.txt DESTINATION .)

set(CPACK_GENERATOR TGZ)
set(CPACK_PACKAGE_FILE_NAME ${PROJECT_NAME}-${PROJECT_VERSION})
set(CPACK_STRIP_FILES ON)
include(CPack)
