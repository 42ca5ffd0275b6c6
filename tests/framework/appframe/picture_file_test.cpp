#include "framework/appframe/files/PictureFile.h"
#include "framework/image/ImageFiles.h"

#include <gtest/gtest.h>
#include <lcms2.h>

namespace
{
// The same colour in sRGB and in Adobe RGB.
const SxRgbaPixel plainColour (255, 200, 60, 40), wideColour (255, 173, 62, 45);

MemoryBlock makeWideProfile()
{
    const cmsCIExyY white { 0.3127, 0.3290, 1 };
    const cmsCIExyYTRIPLE primaries { { 0.64, 0.33, 1 }, { 0.21, 0.71, 1 }, { 0.15, 0.06, 1 } };
    auto* gamma = cmsBuildGamma (nullptr, 2.2);
    cmsToneCurve* curves[] = { gamma, gamma, gamma };
    auto* profile = cmsCreateRGBProfile (&white, &primaries, curves);

    MemoryBlock data (4096);
    auto size = (cmsUInt32Number) data.getSize();
    cmsSaveProfileToMem (profile, data.getData(), &size);
    cmsCloseProfile (profile);
    cmsFreeToneCurve (gamma);
    return { data.getData(), size };
}

void writeWideJpeg (const File& file, const MemoryBlock& profile)
{
    MemoryBlock marker ("ICC_PROFILE\0\1\1", 14);
    marker.append (profile.getData(), profile.getSize());

    PictureInfo info;
    info.properties.set ("markerCount", 1);
    info.properties.set ("Marker0", 0xe2);
    info.properties.set ("MarkerData0", marker.toBase64Encoding());

    SxImageRgbaBytes picture (16, 16);
    std::fill_n (picture.pixels, picture.getNumPixels(), wideColour);
    ASSERT_TRUE (writePictureFile (picture, info, file));
}

/** As stored, whatever profile the file has. */
void expectStoredColour (const File& file, SxRgbaPixel expected)
{
    const auto picture = loadImageFile (file);
    ASSERT_NE (picture, nullptr);
    EXPECT_NEAR (picture->getPixel (8, 8).red, expected.red, 3) << file.getFileName();
    EXPECT_NEAR (picture->getPixel (8, 8).blue, expected.blue, 3) << file.getFileName();
}
}

TEST (PictureFile, keepsTheColoursOfAWideGamutPhotograph)
{
    const TemporaryFile source (".jpg"), jpeg (".jpg"), png (".png"), tiff (".tif");
    writeWideJpeg (source.getFile(), makeWideProfile());

    PictureInfo info;
    const auto picture = readPictureFile (source.getFile(), info);

    for (auto* target : { &jpeg, &png, &tiff })
    {
        ASSERT_TRUE (writePictureFile (*picture, info, target->getFile()));
        expectStoredColour (target->getFile(), target == &jpeg ? wideColour : plainColour);
    }
}

TEST (PictureFile, dropsAProfileThatIsNotUsed)
{
    const TemporaryFile source (".jpg");
    writeWideJpeg (source.getFile(), MemoryBlock (200, true));

    PictureInfo info;
    ASSERT_NE (readPictureFile (source.getFile(), info), nullptr);
    EXPECT_TRUE (profileFromMarkers (info.properties).isEmpty());
}
