#pragma once

#include "engine/design/KelvaneDesign.h"

/** A preset as its text describes it; the language is told in content/Presets/README.md. */
struct PresetDescription
{
    struct Sheet
    {
        String name;
        KelvaneDesign design;
    };

    /** Shapes and woods come from the content pack. Throws std::runtime_error, which names the line. */
    explicit PresetDescription (const String& text);

    KelvaneDesign board;       // its material
    std::vector<Sheet> sheets; // back to front
};
