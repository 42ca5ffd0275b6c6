# The polygon library: the system's own package where there is one, else its source as unpacked by
# scripts/fetch-clipper outside this repository.

find_path (CLIPPER_SYSTEM clipper2/clipper.h)
find_library (CLIPPER_SYSTEM_LIBRARY Clipper2)

if (CLIPPER_SYSTEM AND CLIPPER_SYSTEM_LIBRARY)
    add_library (clipper INTERFACE)
    target_link_libraries (clipper INTERFACE ${CLIPPER_SYSTEM_LIBRARY})
    target_include_directories (clipper SYSTEM INTERFACE ${CLIPPER_SYSTEM})
else()
    execute_process (COMMAND ${CMAKE_SOURCE_DIR}/scripts/fetch-clipper
                     OUTPUT_VARIABLE clipperSource OUTPUT_STRIP_TRAILING_WHITESPACE
                     COMMAND_ERROR_IS_FATAL ANY)
    file (GLOB clipperFiles ${clipperSource}/src/*.cpp)
    add_library (clipper STATIC ${clipperFiles})
    target_include_directories (clipper SYSTEM PUBLIC ${clipperSource}/include)
    target_compile_options (clipper PRIVATE -w -fno-math-errno -include ${CMAKE_SOURCE_DIR}/cmake/shim/quick_rounding.h)
endif()
