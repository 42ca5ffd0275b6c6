#include "framework/presets/PresetFolders.h"

#include "framework/core/ProductFolder.h"

namespace
{
Array<File> findSorted (const File& folder, int kinds, const String& pattern)
{
    auto files = folder.findChildFiles (kinds, false, pattern);
    sortByName (files);
    return files;
}
}

File getEffectPresetsFolder() { return getProductFolder().getChildFile ("EffectPresets"); }
File getLayerPresetsFolder() { return getProductFolder().getChildFile ("Layer_Presets"); }

File getFileBelow (const File& folder, const String& relativePath)
{
    return relativePath.isEmpty() ? folder : folder.getChildFile ("./" + relativePath);
}

void sortByName (Array<File>& files)
{
    std::stable_sort (files.begin(), files.end(),
                      [] (const File& a, const File& b)
                      { return a.getFileName().compareNatural (b.getFileName(), false) < 0; });
}

Array<File> findFiles (const File& folder, const String& pattern)
{
    return findSorted (folder, File::findFiles, pattern);
}

Array<File> findPresetFiles (const File& folder)
{
    auto files = findFiles (folder, "*.pre*");

    // The side picture of "My.present.pre" fits the pattern, too.
    files.removeIf ([] (const File& file) { return file.hasFileExtension ("jpg"); });
    return files;
}

Array<File> findVisibleFolders (const File& folder)
{
    return findSorted (folder, File::findDirectories | File::ignoreHiddenFiles, "*");
}
