#pragma once

#include "framework/core/toolkit.h"

// Fills the user's folder of presets from the content pack. No file of the user's is ever overwritten.

constexpr auto userPresetsCategory = "User Presets";

/** The groups of the content pack that hold presets, sorted. */
StringArray listBundledPresetCategories();

/** Moves presets that lie loose in the folder, and their pictures, into "User Presets". Stops at the first failure. */
Result importUserPresets (const File& presetsFolder);

/** Installs, each as a whole or not at all, the categories whose folder is not there. Gives the last failure.
    @param installedCount  gets the number of presets installed; may be null */
Result installBundledPresets (const File& presetsFolder, int* installedCount);

/** Whether the preset came with the program and is as it came. */
bool isBundledPreset (const File& presetsFolder, const File& preset);

/** Puts back the presets that were deleted from installed categories. Gives the last failure. */
Result restoreBundledPresets (const File& presetsFolder);
