#include "PresetDescription.h"
#include "PresetMaker.h"

#include "framework/core/ReplaceFile.h"
#include "framework/image/BinaryPack.h"
#include "framework/image/BinaryPackWriter.h"
#include "framework/presets/PresetFolders.h"

// make_presets FOLDER SHAPES PACK writes the program's content pack: all that the pack SHAPES holds, and a category of
// presets for every sub-folder of FOLDER.

namespace
{
std::vector<BinaryPackGroup> readPack()
{
    std::vector<BinaryPackGroup> groups;

    for (auto& name : getBinaryPackGroupNames())
    {
        auto& entries = groups.emplace_back (BinaryPackGroup { name, {} }).entries;

        for (auto& entry : getBinaryPackEntryNames (name, true))
        {
            entries.push_back ({ entry, {} });
            appendBinaryPackData (name, entry, entries.back().data);
        }
    }

    return groups;
}

bool addCategory (std::vector<BinaryPackGroup>& groups, const File& folder)
{
    auto& entries = groups.emplace_back (BinaryPackGroup { "EffectPresets/" + folder.getFileName(), {} }).entries;
    bool succeeded = true;

    for (auto& file : findFiles (folder, "*.preset"))
    {
        try
        {
            entries.push_back ({ file.getFileNameWithoutExtension().replaceCharacter ('_', ' ') + ".pre",
                                 makePresetFile (PresetDescription (file.loadFileAsString())) });
        }
        catch (const std::runtime_error& error)
        {
            std::cerr << file.getFullPathName() << ": " << error.what() << std::endl;
            succeeded = false;
        }
    }

    return succeeded;
}
}

int main (int argc, char** argv)
{
    if (argc != 4)
    {
        std::cerr << "usage: make_presets FOLDER SHAPES PACK" << std::endl;
        return 1;
    }

    ScopedJuceInitialiser_GUI toolkit;
    const auto argument = [&] (int index)
    { return File::getCurrentWorkingDirectory().getChildFile (String::fromUTF8 (argv[index])); };
    setBinaryPackSource ([shapes = argument (2)] { return shapes.createInputStream(); });

    auto groups = readPack();
    bool succeeded = true;

    for (auto& folder : findVisibleFolders (argument (1)))
        succeeded = addCategory (groups, folder) && succeeded;

    if (! succeeded)
        return 1;

    if (replaceFile (argument (3), [&] (OutputStream& out) { return writeBinaryPack (out, groups); }))
        return 0;

    std::cerr << "make_presets: cannot write " << argument (3).getFullPathName() << std::endl;
    return 1;
}
