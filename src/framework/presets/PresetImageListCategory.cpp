#include "framework/presets/PresetImageListCategory.h"

#include "framework/presets/PresetFolders.h"
#include "framework/presets/PresetHost.h"

File PresetImageListCategory::getPresetFolder (const String& name) const
{
    return getFileBelow (getFileBelow (getEffectPresetsFolder(), categoryName), name);
}

Array<File> PresetImageListCategory::listPresetFiles (const String& name) const
{
    const auto folder = getPresetFolder (name);
    Array<File> files;

    if (host.hasProjectsPresetCategory() && folder.getFileName() == projectsFolderName)
        files = findFiles (folder, "*." + host.getProjectFileExtension() + "*");

    for (auto& preset : findPresetFiles (folder))
        files.addIfNotAlreadyThere (preset);

    return files;
}
