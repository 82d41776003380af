add_compile_options(-Wall -Wextra)
if(WARNINGS_AS_ERRORS)
    add_compile_options(-Werror)
endif()
if(SANITIZE)
    add_compile_options(-fsanitize=${SANITIZE} -fno-omit-frame-pointer -fno-sanitize-recover=undefined)
    add_link_options(-fsanitize=${SANITIZE})
endif()

# Log lines and assertions name files as they stand in the repository.
add_compile_options(-fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=)
add_compile_definitions(QT_NO_FOREACH QT_DEPRECATED_WARNINGS)
