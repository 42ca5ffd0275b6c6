#include "MaterialTextures.h"

#include "core/ReplaceFile.h"
#include "core/SxPropertySet.h"

// make_content FOLDER PACK writes the program's content pack: every sub-folder of FOLDER as a group of shapes, in the
// order of their names, then the material textures with their thumbnails.

namespace
{
struct Entry
{
    String name;
    MemoryBlock data;
};

struct Group
{
    String name;
    std::vector<Entry> entries;
};

MemoryBlock jpeg (const Image& image, float quality)
{
    MemoryOutputStream out;
    JPEGImageFormat format;
    format.setQuality (quality);
    format.writeImageToStream (image, out);
    return out.getMemoryBlock();
}

std::vector<Group> readShapes (const File& folder)
{
    std::vector<Group> groups;
    auto folders = folder.findChildFiles (File::findDirectories, false);
    folders.sort();

    for (auto& child : folders)
    {
        Group group { child.getFileName(), {} };
        auto files = child.findChildFiles (File::findFiles, false, "*.svg");
        files.sort();

        for (auto& file : files)
        {
            group.entries.push_back ({ file.getFileName(), {} });
            file.loadFileAsData (group.entries.back().data);
        }

        groups.push_back (std::move (group));
    }

    return groups;
}

void addTextures (std::vector<Group>& groups)
{
    Group textures { "WoodTextures", {} }, thumbnails { "Thumbnail_WoodTextures", {} };

    for (auto& texture : getMaterialTextures())
    {
        const auto image = drawMaterialTexture (texture, 1024);
        const auto part =
            image.getClippedImage ({ 0, 0, 512, 512 }).rescaled (130, 130, Graphics::highResamplingQuality);
        textures.entries.push_back ({ texture.name + ".jpg", jpeg (image, 0.92f) });
        thumbnails.entries.push_back ({ texture.name + ".jpg", jpeg (part, 0.9f) });
    }

    groups.push_back (std::move (textures));
    groups.push_back (std::move (thumbnails));
}

bool writePack (OutputStream& out, const std::vector<Group>& groups)
{
    int64 end = 8; // the position of the index comes first

    for (auto& group : groups)
        for (auto& entry : group.entries)
            end += (int64) entry.data.getSize();

    SxPropertySet index;
    index.setIntValue ("binaryFileVersion", 0);
    out.writeInt64 (end);
    int64 position = 8;

    for (auto& group : groups)
    {
        SxPropertySet directory;
        directory.setIntValue ("Count", (int) group.entries.size());

        for (size_t i = 0; i < group.entries.size(); ++i)
        {
            const auto& entry = group.entries[i];
            directory.setStringValue ("Name" + String (i), entry.name);
            directory.setIntValue ("Location" + String (i), (int) position);
            directory.setIntValue ("Size" + String (i), (int) entry.data.getSize());
            out << entry.data;
            position += (int64) entry.data.getSize();
        }

        index.setPropertySetValue (group.name, directory);
    }

    const auto data = index.writeToMemory();
    out.writeInt64 ((int64) data.getSize());
    return out.write (data.getData(), data.getSize());
}
}

int main (int argc, char** argv)
{
    if (argc != 3)
    {
        std::cerr << "usage: make_content FOLDER PACK" << std::endl;
        return 1;
    }

    ScopedJuceInitialiser_GUI toolkit;
    const auto current = File::getCurrentWorkingDirectory();
    auto groups = readShapes (current.getChildFile (String (argv[1])));
    addTextures (groups);

    const auto pack = current.getChildFile (String (argv[2]));
    return replaceFile (pack, [&] (OutputStream& out) { return writePack (out, groups); }) ? 0 : 1;
}
