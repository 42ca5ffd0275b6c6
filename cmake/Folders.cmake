# kelvane_library (name SOURCES a.cpp ... USES core ...)
#   One folder of src as a static library; includes are written from src, as in "core/Numbers.h".
#
# kelvane_tests (name SOURCES a.cpp ... USES core ... [APP])
#   One test program for each folder. With APP the tests run inside a real application on the message thread.

function (kelvane_use_toolkit_header target)
    if (TARGET pch AND NOT target STREQUAL pch)
        target_precompile_headers (${target} REUSE_FROM pch)
    endif()
endfunction()

function (kelvane_warnings target)
    target_compile_options (${target} PRIVATE
        -Wall -Wextra -Werror -Wno-unused-parameter -Wno-missing-field-initializers -Wno-sign-compare)
endfunction()

function (kelvane_library name)
    cmake_parse_arguments (arg "" "" "SOURCES;USES" ${ARGN})
    add_library (${name} STATIC ${arg_SOURCES})
    target_include_directories (${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
    target_link_libraries (${name} PUBLIC toolkit ${arg_USES})
    kelvane_warnings (${name})
    kelvane_use_toolkit_header (${name})
endfunction()

function (kelvane_tests name)
    cmake_parse_arguments (arg "APP" "" "SOURCES;USES" ${ARGN})
    set (main plain_main.cpp)

    if (arg_APP)
        set (main app_main.cpp)
    endif()

    add_executable (${name}_tests ${arg_SOURCES} ${CMAKE_SOURCE_DIR}/tests/support/${main})
    target_include_directories (${name}_tests PRIVATE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries (${name}_tests PRIVATE ${arg_USES} toolkit GTest::gtest)
    kelvane_warnings (${name}_tests)
    kelvane_use_toolkit_header (${name}_tests)

    if (arg_APP)
        # A display of its own: windows of several programs would take the keyboard from one another.
        add_test (NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/tools/with-display $<TARGET_FILE:${name}_tests>)
    else()
        add_test (NAME ${name} COMMAND ${name}_tests)
    endif()

    set_tests_properties (${name} PROPERTIES TIMEOUT 240)
endfunction()
