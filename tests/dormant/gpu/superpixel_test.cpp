#include "GlTest.h"

#include "dormant/shading/superpixels/SuperpixelEffects.h"

namespace
{
using Superpixels = GlTest;

/** The edge lies on no border of the starting grid. */
Picture halves()
{
    return makePicture (
        64, 32, [] (int x, int) { return x < 37 ? SxRgbaPixel (255, 255, 0, 0) : SxRgbaPixel (255, 0, 0, 255); });
}
}

TEST_F (Superpixels, workOnALabCopy)
{
    EXPECT_LE (difference (SeedsPicture (*halves()).lab->getPixel (0, 0), { 255, 135, 208, 195 }), 1);
}

TEST_F (Superpixels, simplifiedColoursCarryTheirPlaceInThePalette)
{
    Picture result;
    std::vector<SxRgbaPixel> palette (7);
    simplifyColours (*halves(), result, { 64, 32 }, palette, 8, 1);
    EXPECT_EQ (difference (result, halves()), 0);
    EXPECT_EQ (palette.size(), 7u);

    simplifyColours (*halves(), result, { 100.7f, 50.2f }, palette, 8, 3);
    EXPECT_EQ (palette, (std::vector<SxRgbaPixel> { grey (255), { 255, 255, 0, 0 }, { 255, 0, 0, 255 } }));
    EXPECT_EQ (std::pair (result->width, result->height), std::pair (100, 50));
    EXPECT_EQ (result->getPixel (10, 10), SxRgbaPixel (2, 255, 0, 0));
    EXPECT_EQ (result->getPixel (90, 10), SxRgbaPixel (3, 0, 0, 255));
}

TEST_F (Superpixels, eachGetsOneColourAlsoOnATinyPicture)
{
    const auto picture = halves();
    renderSuperpixelRandomColours (*picture, 8, 2, 5, 1, 0.1f, 0.25f);
    std::set<uint32> colours;
    std::transform (picture->pixels, picture->pixels + picture->getNumPixels(), std::inserter (colours, colours.end()),
                    std::mem_fn (&SxRgbaPixel::getPacked));
    EXPECT_EQ (colours.size(), 8u);

    const auto tiny = makePicture (2, 1, [] (int x, int) { return grey (10 + 3 * x); });
    renderSuperpixelMeans (*tiny, 8, 2, 5, 1, 0.1f, 0.25f);
    EXPECT_EQ (difference (tiny, flatPicture (2, 1, grey (11))), 0);
}
