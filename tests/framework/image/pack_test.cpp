#include "framework/image/BinaryPack.h"
#include "framework/image/BinaryPackWriter.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

#include <gtest/gtest.h>

namespace
{
// The bytes of a pack, put together by hand: "data" lies at position 8.
MemoryBlock makePack (const StringArray& keysAndValues, const String& data)
{
    MemoryOutputStream index, pack;
    index.writeInt (keysAndValues.size() / 2);

    for (auto& text : keysAndValues)
        index.writeString (text);

    pack.writeInt64 (8 + data.length());
    pack << data;
    pack.writeInt64 ((int64) index.getDataSize());
    pack << index.getMemoryBlock();
    return pack.getMemoryBlock();
}

struct UsePack
{
    explicit UsePack (const MemoryBlock& data)
    {
        setBinaryPackSource ([data] { return std::make_unique<MemoryInputStream> (data, true); });
    }

    ~UsePack() { setBinaryPackSource ({}); }
};

String read (const String& group, const String& name)
{
    MemoryBlock block;
    return appendBinaryPackData (group, name, block) ? block.toString() : "none";
}

const String directory =
    "<plist><dict><key>Count</key><string>2</string>"
    "<key>Name0</key><string>Shapes\\star.png</string><key>Location0</key><string>8</string>"
    "<key>Size0</key><string>4</string><key>Name1</key><string>far</string>"
    "<key>Location1</key><string>9</string><key>Size1</key><string>2000000000</string></dict></plist>";
}

TEST (BinaryPack, findsEntriesByGroupAndName)
{
    const UsePack pack (makePack (
        { "Shapes", directory, "Shapes_optionData", "width 30 height 40", "Empty", "<plist><dict/></plist>" }, "STAR"));

    EXPECT_EQ (getBinaryPackGroupNames(), StringArray ("Shapes"));
    EXPECT_EQ (getBinaryPackGroupSize ("Shapes"), 2);
    EXPECT_EQ (getBinaryPackGroupSize ("Empty"), 0);
    EXPECT_EQ (getBinaryPackEntryNames ("Shapes", false), StringArray ("star", "far"));
    EXPECT_EQ (getBinaryPackEntryNames ("Shapes", true)[0], "Shapes\\star.png");
    EXPECT_EQ (read ("Shapes", "star"), "STAR");
    EXPECT_EQ (read ("Shapes", "Shapes\\star.png"), "STAR");
    EXPECT_EQ (read ("Shapes", "Star"), "none");
    EXPECT_EQ (read ("shapes", "star"), "none");
    EXPECT_EQ (read ("Shapes", "far"), "none"); // reaches past the end
    EXPECT_EQ (getBinaryPackOption ("Shapes", "height"), "40");
    EXPECT_EQ (getBinaryPackOption ("Shapes", "depth"), "");
    EXPECT_EQ (getBinaryPackOption ("Shapes", "40"), "");
}

TEST (BinaryPack, unscramblesLaterVersions)
{
    const UsePack pack (makePack ({ "binaryFileVersion", "1", "Shapes", directory }, "\x09\x0e\x1b\x08")); // ^ 0x5a
    EXPECT_EQ (read ("Shapes", "star"), "STAR");
}

TEST (BinaryPack, staysAsItWasWhenItsFileIsReplaced)
{
    auto data = makePack ({ "Shapes", directory }, "STAR");
    setBinaryPackSource ([&] { return std::make_unique<MemoryInputStream> (data, false); });
    EXPECT_EQ (getBinaryPackGroupSize ("Shapes"), 2);

    data = makePack ({ "Shapes", directory }, "MOON");
    EXPECT_EQ (read ("Shapes", "star"), "STAR");
    setBinaryPackSource ({});
}

TEST (BinaryPack, isEmptyWithoutAnIndex)
{
    for (auto size : { 0, 8, 16 })
    {
        const UsePack pack (MemoryBlock ((size_t) size, true));
        EXPECT_TRUE (getBinaryPackGroupNames().isEmpty());
        EXPECT_EQ (read ("Shapes", "star"), "none");
    }
}

TEST (BinaryPack, survivesDamage)
{
    const auto good = makePack ({ "Shapes", directory, "Shapes_optionData", "width 30" }, "STAR");
    Random random (8);

    for (int i = 0; i < 3000; ++i)
    {
        auto damaged = good;

        if (i < (int) good.getSize())
            damaged.setSize ((size_t) i);
        else
            damaged[random.nextInt ((int) good.getSize())] = (char) random.nextInt (256);

        const UsePack pack (damaged);

        for (auto& group : getBinaryPackGroupNames())
            for (auto& name : getBinaryPackEntryNames (group, false))
                EXPECT_LE (read (group, name).length(), (int) good.getSize());
    }
}

TEST (BinaryPack, decodesWrittenPictures)
{
    Image image (Image::RGB, 3, 2, true);
    image.setPixelAt (1, 0, Colour (30, 60, 91));
    MemoryOutputStream png, file;
    PNGImageFormat().writeImageToStream (image, png);
    ASSERT_TRUE (writeBinaryPack (file, { { "Text", { { "a.txt", { "abc", 3 } }, { "empty", {} } } },
                                          { "Pictures", { { "dot.png", png.getMemoryBlock() } } } }));

    const UsePack pack (file.getMemoryBlock());
    EXPECT_EQ (read ("Text", "a"), "abc");
    EXPECT_EQ (read ("Text", "empty"), "");
    EXPECT_EQ (loadBinaryPackRgbaImage ("Pictures", "dot")->getPixel (1, 0), SxRgbaPixel (255, 30, 60, 91));
    EXPECT_EQ (loadBinaryPackAlphaImage ("Pictures", "dot")->pixels[1], 60);
    EXPECT_FALSE (loadBinaryPackRgbaImage ("Text", "a"));

    auto* cached = getCachedBinaryPackAlphaImage ("Pictures", "dot");
    ASSERT_NE (cached, nullptr);
    EXPECT_EQ (getCachedBinaryPackAlphaImage ("Pictures", "dot"), cached);
    EXPECT_EQ (getCachedBinaryPackRgbaImage ("Pictures", "none"), nullptr);
}
