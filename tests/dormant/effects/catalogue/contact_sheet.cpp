#include "FilterCatalogue.h"

#include "dormant/effects/textures/GreyTextures.h"

// effects_contact_sheet PICTURE FOLDER writes pages with every filter's result, and the grey textures.

namespace
{
constexpr int side = 256, captionHeight = 18, columns = 7, perPage = 5 * columns;

using Tiles = std::vector<std::pair<String, SxRef<SxImageRgbaBytes>>>;

Tiles makeTiles (const SxRef<SxImageRgbaBytes>& picture)
{
    Tiles tiles { { "unfiltered", picture } };

    for (auto& entry : getFilterCatalogue())
        tiles.emplace_back (entry.name, entry.run (*picture, false, nullptr));

    for (auto* name : { "Canvas", "Fibers", "GrainF_t", "Gouche1", "Gouche4", "Realism-1", "Realism-4" })
        tiles.emplace_back (name, makeRef<SxImageRgbaBytes> (side, side))
            .second->copyFromAlpha (*loadGreyTexture ({}, name));

    return tiles;
}

Image drawPage (const Tiles& tiles, int first)
{
    Image page (Image::RGB, columns * side, perPage / columns * (side + captionHeight), true);
    Graphics g (page);
    g.setColour (Colours::white);

    for (int i = 0; i < perPage && first + i < (int) tiles.size(); ++i)
    {
        const auto& [name, tile] = tiles[(size_t) (first + i)];
        const int left = i % columns * side, top = i / columns * (side + captionHeight);
        Image image (Image::ARGB, side, side, true);
        tile->toJuceImage (image);
        g.drawImageAt (image, left, top + captionHeight);
        g.drawFittedText (name, left, top, side, captionHeight, Justification::centred, 1);
    }

    return page;
}
}

int main (int argc, char** argv)
{
    ScopedJuceInitialiser_GUI toolkit;
    const auto fileAt = [argv] (int index)
    { return File::getCurrentWorkingDirectory().getChildFile (String::fromUTF8 (argv[index])); };
    MemoryBlock data;
    const auto picture = argc == 3 && fileAt (1).loadFileAsData (data)
                             ? SxImageRgbaBytes::createFromImageData (data.getData(), (int) data.getSize())
                             : nullptr;

    if (picture == nullptr)
    {
        std::cerr << "usage: effects_contact_sheet PICTURE FOLDER" << std::endl;
        return 1;
    }

    picture->resize (side, side, 4);
    const auto tiles = makeTiles (picture);

    for (int first = 0; first < (int) tiles.size(); first += perPage)
    {
        const auto file = fileAt (2).getChildFile ("filters-" + String (first / perPage + 1) + ".png");
        file.deleteFile();
        FileOutputStream out (file);

        if (! PNGImageFormat().writeImageToStream (drawPage (tiles, first), out))
            return 1;
    }
}
