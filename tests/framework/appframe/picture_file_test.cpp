#include "framework/appframe/files/PictureFile.h"
#include "framework/image/ColourProfile.h"
#include "framework/image/ImageFiles.h"
#include "support/WideProfile.h"

#include <gtest/gtest.h>

namespace
{
void writeWideJpeg (const File& file, const MemoryBlock& profile)
{
    PictureInfo info;
    info.properties.set ("markerCount", 1);
    info.properties.set ("Marker0", 0xe2);
    info.properties.set ("MarkerData0", toProfileMarker (profile).toBase64Encoding());

    SxImageRgbaBytes picture (16, 16);
    picture.fill (plainColour);
    ASSERT_TRUE (writePictureFile (picture, info, file));
}

/** The numbers in the file, whatever profile it has. */
void expectStoredColour (const File& file, SxRgbaPixel expected)
{
    const auto colour = ImageFileFormat::loadFrom (file).getPixelAt (8, 8);
    EXPECT_NEAR (colour.getRed(), expected.red, 3) << file.getFileName();
    EXPECT_NEAR (colour.getBlue(), expected.blue, 3) << file.getFileName();
}
}

TEST (PictureFile, keepsTheColoursOfAWideGamutPhotograph)
{
    const TemporaryFile source (".jpg"), jpeg (".jpg"), png (".png"), tiff (".tif");
    writeWideJpeg (source.getFile(), makeWideProfile());
    expectStoredColour (source.getFile(), wideColour);

    PictureInfo info;
    const auto picture = readPictureFile (source.getFile(), info);

    for (auto* target : { &jpeg, &png, &tiff })
    {
        ASSERT_TRUE (writePictureFile (*picture, info, target->getFile()));
        const auto again = loadImageFile (target->getFile())->getPixel (8, 8);
        EXPECT_NEAR (again.red, plainColour.red, 3);
        EXPECT_NEAR (again.blue, plainColour.blue, 3);
    }

    expectStoredColour (jpeg.getFile(), wideColour);
    expectStoredColour (png.getFile(), plainColour);
}

TEST (PictureFile, dropsAProfileThatIsNotUsed)
{
    const TemporaryFile source (".jpg");
    writeWideJpeg (source.getFile(), MemoryBlock (200, true));

    PictureInfo info;
    ASSERT_NE (readPictureFile (source.getFile(), info), nullptr);
    EXPECT_TRUE (profileFromMarkers (info.properties).isEmpty());
}

TEST (PictureFile, keepsTheColoursOfTranslucentPixels)
{
    SxImageRgbaBytes picture (256, 256); // each colour value with each alpha

    for (int y = 0; y < 256; ++y)
        for (int x = 1; x < 256; ++x)
            picture.getRowPointer (y)[x] = SxRgbaPixel ((uint8) x, (uint8) y, (uint8) (255 - y), (uint8) (x ^ y));

    for (auto* extension : { ".png", ".tif" })
    {
        const TemporaryFile file (extension);
        ASSERT_TRUE (writePictureFile (picture, {}, file.getFile()));
        EXPECT_TRUE (loadImageFile (file.getFile())->equals (picture)) << extension;
    }
}

TEST (PictureFile, writesOnlyWhatTheNameSays)
{
    const SxImageRgbaBytes picture (4, 4);

    for (auto* extension : { ".gif", ".bmp", ".webp", "" })
    {
        const TemporaryFile file (extension);
        const bool isPng = *extension == 0;
        EXPECT_EQ (writePictureFile (picture, {}, file.getFile()), isPng) << extension;
        EXPECT_EQ (file.getFile().exists(), isPng) << extension;
    }
}
