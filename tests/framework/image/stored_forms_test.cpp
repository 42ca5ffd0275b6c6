#include "framework/core/ProductFolder.h"
#include "framework/core/SxPropertySet.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

#include <gtest/gtest.h>
#include <zlib.h>

namespace
{
SxRef<SxImageRgbaBytes> makePicture (int width, int height)
{
    auto image = makeRef<SxImageRgbaBytes> (width, height);

    for (size_t i = 0; i < image->getNumPixels(); ++i)
        image->pixels[i] = SxRgbaPixel ((uint32) i * 2654435761u);

    return image;
}

/** A compressed body with any flag and size in front of the pixels. */
MemoryBlock compress (const std::vector<uint8>& bytes)
{
    std::vector<uint8> packed (compressBound (bytes.size()));
    auto size = (uLongf) packed.size();
    ::compress (packed.data(), &size, bytes.data(), bytes.size());
    return { packed.data(), size };
}

struct SwapFiles : testing::Test
{
    SwapFiles() { setProductFolder (folder); }

    ~SwapFiles() override
    {
        folder.deleteRecursively();
        setProductFolder (before);
    }

    File before = getProductFolder();
    File folder = File::createTempFile ("product");
};
}

TEST (StoredForms, writeTheDocumentedBytes)
{
    const auto image = makePicture (2, 1);
    PropertySet set;
    image->saveToProperty (set, "key", false);

    MemoryBlock packed;
    const auto text = set.getValue ("key_data");
    ASSERT_TRUE (packed.fromBase64Encoding (text));
    EXPECT_EQ (text.upToFirstOccurrenceOf (".", false, false), String (packed.getSize()));

    std::vector<uint8> body (100);
    auto size = (uLongf) body.size();
    ASSERT_EQ (uncompress (body.data(), &size, static_cast<const Bytef*> (packed.getData()), packed.getSize()), Z_OK);
    body.resize (size);

    std::vector<uint8> expected { 0, 2, 0, 1, 0 };
    expected.insert (expected.end(), reinterpret_cast<uint8*> (image->pixels),
                     reinterpret_cast<uint8*> (image->pixels + 2));
    EXPECT_EQ (body, expected);

    // The flag says that the bytes of each pixel come the other way round.
    expected[0] = 1;
    set.setValue ("key_data", compress (expected).toBase64Encoding());
    const auto reversed = SxImageRgbaBytes::createFromProperty (set, "key", false);
    EXPECT_EQ (reversed->getPixel (1, 0).getPacked(), ByteOrder::swap (image->getPixel (1, 0).getPacked()));
}

TEST (StoredForms, giveBackWhatWasStored)
{
    for (auto [width, height] : { std::pair (7, 5), std::pair (40000, 2), std::pair (0, 0) })
    {
        const auto image = makePicture (width, height);
        SxImageAlphaByte mask (width, height);
        std::fill_n (mask.pixels, mask.getNumPixels(), (uint8) 77);

        for (bool raw : { false, true })
        {
            PropertySet set;
            image->saveToProperty (set, "image", raw);
            mask.saveToProperty (set, "mask", raw);
            EXPECT_TRUE (SxImageRgbaBytes::createFromProperty (set, "image", raw)->equals (*image));

            const auto loaded = SxImageAlphaByte::createFromProperty (set, "mask", raw);
            EXPECT_EQ (std::vector<uint8> (loaded->pixels, loaded->pixels + loaded->getNumPixels()),
                       std::vector<uint8> ((size_t) (width * height), 77));
        }
    }

    EXPECT_EQ (SxImageRgbaBytes::createFromProperty ({}, "missing", false), nullptr);

    PropertySet set;
    SxImageAlphaByte (65536, 1).saveToProperty (set, "wide", false);
    EXPECT_FALSE (set.containsKey ("wide_data"));
}

TEST (StoredForms, travelInPropertySets)
{
    const auto image = makePicture (6, 4);
    SxPropertySet set, restored;
    set.addImage (image.get(), "photo");
    EXPECT_EQ (image->getReferenceCount(), 2);
    restored.restoreFromPlist (*set.createPlist());
    ASSERT_NE (restored.getImage ("photo"), nullptr);
    EXPECT_TRUE (restored.getImage ("photo")->equals (*image));
}

TEST (ImageChunk, isReadExactly)
{
    const auto image = makePicture (20, 30);
    MemoryOutputStream out;
    ASSERT_TRUE (image->writeImageChunk (out));
    out.writeInt (12345);

    MemoryInputStream in (out.getMemoryBlock(), true);
    EXPECT_TRUE (SxImageRgbaBytes::readImageChunk (in)->equals (*image));
    EXPECT_EQ (in.readInt(), 12345);

    // The old form without tag and length.
    MemoryInputStream untagged (static_cast<const char*> (out.getData()) + 8, out.getDataSize() - 8, false);
    EXPECT_TRUE (SxImageRgbaBytes::readImageChunk (untagged)->equals (*image));

    for (int length : { -1, std::numeric_limits<int>::max() })
    {
        auto damaged = out.getMemoryBlock();
        damaged.copyFrom (&length, 4, 4);
        MemoryInputStream damagedIn (damaged, false);
        EXPECT_EQ (SxImageRgbaBytes::readImageChunk (damagedIn), nullptr);
    }

    MemoryOutputStream empty;
    const auto body = compress ({ 0, 0, 0 });
    empty.write ("IMAG", 4);
    empty.writeInt ((int) body.getSize());
    empty.write (body.getData(), body.getSize());
    MemoryInputStream emptyIn (empty.getMemoryBlock(), true);
    EXPECT_EQ (SxImageRgbaBytes::readImageChunk (emptyIn), nullptr);
}

TEST_F (SwapFiles, giveMemoryBackAndReturnThePixels)
{
    const auto original = makePicture (50, 40);

    {
        auto image = SxImageRgbaBytes::createCopy (original.get());
        const auto file = folder.getChildFile (image->id + ".tmp");

        EXPECT_TRUE (image->swapOut (false, true));
        EXPECT_EQ (image->pixels, nullptr);
        EXPECT_EQ (file.getSize(), 4 + 50 * 40 * 4);

        EXPECT_TRUE (image->swapIn (false));
        EXPECT_TRUE (image->equals (*original));
        EXPECT_FALSE (image->swapOut (false, true)); // the file is still good
        EXPECT_EQ (image->pixels, nullptr);

        // A file that lost its end must not pass for the picture, nor vanish.
        {
            FileOutputStream stream (file);
            stream.setPosition (5000);
            stream.truncate();
        }
        EXPECT_FALSE (image->swapIn (true));
        EXPECT_TRUE (file.existsAsFile());
    }

    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);
}

TEST_F (SwapFiles, keepRawPictures)
{
    const auto original = makePicture (9, 8);
    ASSERT_TRUE (original->saveRawToAppDataFile ("before.tmp"));

    SxImageRgbaBytes loaded (3, 3);
    EXPECT_FALSE (loaded.loadRawFromAppDataFile ("none.tmp", true));
    EXPECT_EQ (loaded.width, 0);
    EXPECT_TRUE (loaded.loadRawFromAppDataFile ("before.tmp", true));
    EXPECT_TRUE (loaded.equals (*original));
    EXPECT_FALSE (folder.getChildFile ("before.tmp").exists());

    // Where the folder cannot be made, the pixels stay.
    setProductFolder (File ("/dev/null/product"));
    auto image = SxImageRgbaBytes::createCopy (original.get());
    EXPECT_FALSE (image->swapOut (false, true));
    EXPECT_TRUE (image->equals (*original));
}
