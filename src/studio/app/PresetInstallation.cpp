#include "studio/app/PresetInstallation.h"

#include "framework/core/ReplaceFile.h"
#include "framework/image/BinaryPack.h"
#include "framework/presets/PresetFolders.h"

namespace
{
StringArray listPresetEntries (const String& group)
{
    StringArray entries;

    for (auto& name : getBinaryPackEntryNames (group, true))
        if (name.endsWith (".pre") || name.endsWith (".prel"))
            entries.add (name);

    return entries;
}

File getCategoryFolder (const File& presetsFolder, const String& group)
{
    const String prefix ("EffectPresets/");
    return getFileBelow (presetsFolder, group.startsWith (prefix) ? group.substring (prefix.length()) : group);
}

/** Writes the entry into a folder that is, or is to become, the category's. */
Result writeEntry (const String& group, const String& entry, const File& folder, const File& category)
{
    MemoryBlock data;

    if (! appendBinaryPackData (group, entry, data) || data.isEmpty())
        return Result::fail ("Could not read bundled preset: " + group + "/" + entry);

    const auto file = getFileBelow (folder, entry);

    if (! file.isAChildOf (folder) || ! replaceFile (file, data.getData(), data.getSize()))
        return Result::fail ("Could not install preset: " + getFileBelow (category, entry).getFullPathName());

    return Result::ok();
}

Result assembleCategory (const String& group, const File& installing, const File& target)
{
    if (! installing.deleteRecursively() || installing.createDirectory().failed())
        return Result::fail ("Could not create preset folder: " + target.getFullPathName());

    for (auto& entry : listPresetEntries (group))
        if (const auto result = writeEntry (group, entry, installing, target); result.failed())
            return result;

    return installing.moveFileTo (target)
               ? Result::ok()
               : Result::fail ("Could not install preset folder: " + target.getFullPathName());
}

Result installCategory (const String& group, const File& presetsFolder, int& installed)
{
    const auto target = getCategoryFolder (presetsFolder, group);

    if (target.exists() || ! target.isAChildOf (presetsFolder))
        return Result::ok();

    if (const auto result = target.getParentDirectory().createDirectory(); result.failed())
        return result;

    // An earlier version knew no groups.
    if (const auto earlier = getFileBelow (presetsFolder, target.getFileName());
        earlier.isDirectory() && ! target.isAChildOf (earlier))
        return earlier.moveFileTo (target)
                   ? Result::ok()
                   : Result::fail ("Could not move preset category into its group: " + earlier.getFullPathName());

    const auto installing = target.getSiblingFile ("." + target.getFileName() + ".installing");
    const auto result = assembleCategory (group, installing, target);

    if (result.wasOk())
        installed += listPresetEntries (group).size();
    else
        installing.deleteRecursively();

    return result;
}

Result importPreset (const File& preset, const File& folder)
{
    const auto findFreeName = [&] (const String& name)
    { return folder.getNonexistentChildFile ("./" + name, preset.getFileExtension()); };

    const auto picture = preset.withFileExtension ("jpg");
    auto target = findFreeName (preset.getFileNameWithoutExtension());

    while (picture.existsAsFile() && target.withFileExtension ("jpg").exists())
        target = findFreeName (target.getFileNameWithoutExtension() + " (imported)");

    if (! preset.moveFileTo (target))
        return Result::fail ("Could not move preset into User Presets: " + preset.getFileName());

    if (picture.existsAsFile() && ! picture.moveFileTo (target.withFileExtension ("jpg")))
        return Result::fail ("Could not move preset thumbnail: " + picture.getFileName());

    return Result::ok();
}
}

StringArray listBundledPresetCategories()
{
    StringArray groups;

    for (auto& group : getBinaryPackGroupNames())
        if (! listPresetEntries (group).isEmpty())
            groups.add (group);

    groups.sort (true);
    return groups;
}

Result importUserPresets (const File& presetsFolder)
{
    const auto folder = presetsFolder.getChildFile (userPresetsCategory);
    auto result = folder.createDirectory();

    for (auto& preset : findPresetFiles (presetsFolder))
        if (result.wasOk())
            result = importPreset (preset, folder);

    return result;
}

Result installBundledPresets (const File& presetsFolder, int* installedCount)
{
    auto lastResult = Result::ok();
    int installed = 0;

    for (auto& group : listBundledPresetCategories())
        if (const auto result = installCategory (group, presetsFolder, installed); result.failed())
            lastResult = result;

    if (installedCount != nullptr)
        *installedCount = installed;

    return lastResult;
}

bool isBundledPreset (const File& presetsFolder, const File& preset)
{
    for (auto& group : listBundledPresetCategories())
        if (getCategoryFolder (presetsFolder, group) == preset.getParentDirectory())
        {
            MemoryBlock bundled, present;
            return appendBinaryPackData (group, preset.getFileName(), bundled) && preset.loadFileAsData (present)
                   && bundled == present;
        }

    return false;
}

Result restoreBundledPresets (const File& presetsFolder)
{
    auto lastResult = Result::ok();

    for (auto& group : listBundledPresetCategories())
    {
        const auto folder = getCategoryFolder (presetsFolder, group);

        for (auto& entry : listPresetEntries (group))
            if (folder.isDirectory() && ! getFileBelow (folder, entry).exists())
                if (const auto result = writeEntry (group, entry, folder, folder); result.failed())
                    lastResult = result;
    }

    return lastResult;
}
