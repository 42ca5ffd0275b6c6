#pragma once

#include "framework/core/toolkit.h"

struct PresetDescription;

/** Builds the sheets and gives the file that the program would save for them, with its picture. Throws
    std::runtime_error when a sheet does not hold together without bridges. */
MemoryBlock makePresetFile (const PresetDescription&);
