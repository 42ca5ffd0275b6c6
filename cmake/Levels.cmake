# The map of src/README.md, as the build holds it. A folder may use folders that stand before it in its own wing, and
# those of other wings that its wing's rule allows. It may include only what its USES names.

set (KELVANE_WINGS framework engine studio dormant)

set (KELVANE_framework core image platform widgets tools layers presets services appframe)
set (KELVANE_engine sheetbuild design vectorize render export laser)
set (KELVANE_studio sheets vectorpanel editor exportdialog laserdialog app)
set (KELVANE_dormant effects shading gpu controls extras)

set (KELVANE_framework_MAY_USE "")
set (KELVANE_engine_MAY_USE core image platform)
set (KELVANE_studio_MAY_USE ${KELVANE_framework} ${KELVANE_engine})
set (KELVANE_dormant_MAY_USE ${KELVANE_framework} vectorize)

set (KELVANE_framework_RULE "the framework uses no other wing")
set (KELVANE_engine_RULE "of the other wings the engine uses core, image and platform only")
set (KELVANE_studio_RULE "nothing outside dormant uses it")
set (KELVANE_dormant_RULE "of the other wings dormant uses the framework and vectorize only")

# One line for each folder: its path from src, then the folders it uses.
file (WRITE ${CMAKE_BINARY_DIR}/uses.txt "")
add_custom_target (check_includes
    COMMAND ${CMAKE_SOURCE_DIR}/scripts/check-includes ${CMAKE_SOURCE_DIR}/src ${CMAKE_BINARY_DIR}/uses.txt
    VERBATIM COMMENT "Checking the includes against the map")

function (kelvane_find_wing folder result)
    set (${result} "" PARENT_SCOPE)

    foreach (wing ${KELVANE_WINGS})
        if (folder IN_LIST KELVANE_${wing})
            set (${result} ${wing} PARENT_SCOPE)
        endif()
    endforeach()
endfunction()

function (kelvane_check_uses folder)
    kelvane_find_wing (${folder} wing)
    list (FIND KELVANE_${wing} ${folder} level)
    set (line ${wing}/${folder})

    foreach (used ${ARGN})
        kelvane_find_wing (${used} usedWing)
        list (FIND KELVANE_${wing} ${used} usedLevel)

        if (NOT usedWing)
            continue() # an outside library
        elseif (usedLevel GREATER_EQUAL level)
            message (FATAL_ERROR "${folder} may not use ${used}: a folder uses only lower ones of its wing")
        elseif (NOT usedWing STREQUAL wing AND NOT used IN_LIST KELVANE_${wing}_MAY_USE)
            message (FATAL_ERROR "${folder} may not use ${used}: ${KELVANE_${wing}_RULE}")
        endif()

        string (APPEND line " ${usedWing}/${used}")
    endforeach()

    file (APPEND ${CMAKE_BINARY_DIR}/uses.txt "${line}\n")
    add_dependencies (${folder} check_includes)
endfunction()
