#pragma once

#include "framework/core/toolkit.h"

// Where presets lie, and in which order they are shown.

File getEffectPresetsFolder();
File getLayerPresetsFolder();

/** What lies at a path below the folder, also when it begins with "~" or "/"; the folder itself for an empty path. */
File getFileBelow (const File& folder, const String& relativePath);

/** By name, ignoring case, with numbers by their value: "Tree 2" before "tree 10". */
void sortByName (Array<File>&);

// What lies directly in a folder, sorted. A folder that is not there holds nothing.
Array<File> findFiles (const File& folder, const String& pattern);
Array<File> findPresetFiles (const File& folder);
Array<File> findVisibleFolders (const File& folder);
