#include "MaterialTextures.h"

#include "framework/core/ReplaceFile.h"
#include "framework/image/BinaryPackWriter.h"

// make_content FOLDER PACK writes a content pack: every sub-folder of FOLDER with drawings as a group of shapes, in the
// order of their names, then the material textures with their thumbnails.

namespace
{
MemoryBlock jpeg (const Image& image, float quality)
{
    MemoryOutputStream out;
    JPEGImageFormat format;
    format.setQuality (quality);
    format.writeImageToStream (image, out);
    return out.getMemoryBlock();
}

std::vector<BinaryPackGroup> readShapes (const File& folder)
{
    std::vector<BinaryPackGroup> groups;
    auto folders = folder.findChildFiles (File::findDirectories, false);
    folders.sort();

    for (auto& child : folders)
    {
        BinaryPackGroup group { child.getFileName(), {} };
        auto files = child.findChildFiles (File::findFiles, false, "*.svg");
        files.sort();

        for (auto& file : files)
        {
            group.entries.push_back ({ file.getFileName(), {} });
            file.loadFileAsData (group.entries.back().data);
        }

        if (! group.entries.empty())
            groups.push_back (std::move (group));
    }

    return groups;
}

void addTextures (std::vector<BinaryPackGroup>& groups)
{
    BinaryPackGroup textures { "WoodTextures", {} }, thumbnails { "Thumbnail_WoodTextures", {} };

    for (auto& texture : getMaterialTextures())
    {
        const auto image = drawMaterialTexture (texture);
        const auto part = image.getClippedImage (image.getBounds().withSizeKeepingCentre (512, 512))
                              .rescaled (130, 130, Graphics::highResamplingQuality);
        textures.entries.push_back ({ texture.name + ".jpg", jpeg (image, 0.92f) });
        thumbnails.entries.push_back ({ texture.name + ".jpg", jpeg (part, 0.9f) });
    }

    groups.push_back (std::move (textures));
    groups.push_back (std::move (thumbnails));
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
    auto groups = readShapes (current.getChildFile (String::fromUTF8 (argv[1])));
    addTextures (groups);

    const auto pack = current.getChildFile (String::fromUTF8 (argv[2]));

    if (replaceFile (pack, [&] (OutputStream& out) { return writeBinaryPack (out, groups); }))
        return 0;

    std::cerr << "make_content: cannot write " << pack.getFullPathName() << std::endl;
    return 1;
}
