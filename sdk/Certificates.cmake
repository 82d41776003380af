# The simulated cloud speaks real TLS. Each build folder makes its own keys, so that none is in the repository.
find_program(OPENSSL_PROGRAM openssl REQUIRED)

# Gives the variable a private key and its self-signed certificate for these hosts, as PEM text.
function(make_certificate variable name)
    set(base ${CMAKE_CURRENT_BINARY_DIR}/certificates/${name})
    list(TRANSFORM ARGN PREPEND "DNS:" OUTPUT_VARIABLE hosts)
    list(JOIN hosts "," hosts)
    file(CONFIGURE OUTPUT ${base}.cnf CONTENT "[req]
prompt = no
distinguished_name = subject
x509_extensions = extensions
[subject]
CN = Site Toolkit simulator (${name})
[extensions]
basicConstraints = critical,CA:FALSE
subjectAltName = ${hosts}
")
    if(${base}.cnf IS_NEWER_THAN ${base}.crt)
        execute_process(
            COMMAND ${OPENSSL_PROGRAM} req -x509 -config ${base}.cnf -days 7300 -nodes
                -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -keyout ${base}.key -out ${base}.crt
            ERROR_QUIET COMMAND_ERROR_IS_FATAL ANY)
    endif()
    file(READ ${base}.key key)
    file(READ ${base}.crt certificate)
    set(${variable} "${key}${certificate}" PARENT_SCOPE)
endfunction()

set(CLOUD_HOSTS
    solutions.example solution-files.example cloud.example cloud-custom.example cloud.site-toolkit.example)
make_certificate(TRUSTED_PEM trusted ${CLOUD_HOSTS})
make_certificate(UNKNOWN_PEM unknown ${CLOUD_HOSTS})
file(CONFIGURE OUTPUT certificates/Certificates.h CONTENT [[
#pragma once
static const char trustedPem[] = R"(@TRUSTED_PEM@)";
static const char unknownPem[] = R"(@UNKNOWN_PEM@)";
]] @ONLY)
