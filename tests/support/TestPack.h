#pragma once

#include "framework/image/BinaryPack.h"
#include "framework/image/BinaryPackWriter.h"

/** A content pack in memory, which the program reads as long as it lives: groups of named entries. */
class TestPack
{
public:
    explicit TestPack (const std::map<String, std::map<String, MemoryBlock>>& groups)
    {
        std::vector<BinaryPackGroup> pack;

        for (auto& [group, entries] : groups)
        {
            pack.push_back ({ group, {} });

            for (auto& [name, data] : entries)
                pack.back().entries.push_back ({ name, data });
        }

        MemoryOutputStream file;
        writeBinaryPack (file, pack);
        setBinaryPackSource ([data = file.getMemoryBlock()]
                             { return std::make_unique<MemoryInputStream> (data, true); });
    }

    ~TestPack() { setBinaryPackSource ({}); }
};

inline MemoryBlock toBlock (const String& text) { return { text.toRawUTF8(), text.getNumBytesAsUTF8() }; }

inline MemoryBlock toPng (const Image& image)
{
    MemoryOutputStream stream;
    PNGImageFormat().writeImageToStream (image, stream);
    return stream.getMemoryBlock();
}

inline Image plainImage (int width, int height, Colour colour)
{
    Image image (Image::ARGB, width, height, true);
    image.clear (image.getBounds(), colour);
    return image;
}

/** Three small pictures in the group "Woods", for whatever shows a list. */
inline TestPack makePackOfWoods()
{
    const auto wood = [] (Colour colour) { return toPng (plainImage (20, 20, colour)); };
    return TestPack ({ { "Woods",
                         { { "ash.png", wood (Colours::wheat) },
                           { "oak.png", wood (Colours::peru) },
                           { "yew.png", wood (Colours::sienna) } } } });
}
