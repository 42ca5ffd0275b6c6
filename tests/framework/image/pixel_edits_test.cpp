#include "framework/core/SxEllipseShape.h"
#include "framework/core/SxTransform.h"
#include "framework/image/Compositing.h"
#include "framework/image/GeometryDrawing.h"
#include "framework/image/RasterTools.h"
#include "framework/image/SxImageRgbaFloat.h"

#include <gtest/gtest.h>

// Small pictures whose every pixel is worked out by hand.

namespace
{
using Picture = SxImageRgbaBytes;
using Mask = SxImageAlphaByte;

constexpr SxRgbaPixel white { 255, 255, 255, 255 }, red { 255, 255, 0, 0 };

Picture filled (SxRgbaPixel pixel, int width = 1, int height = 1)
{
    Picture picture (width, height);
    picture.fill (pixel);
    return picture;
}

SxRef<Mask> maskOf (int width, std::vector<uint8> bytes)
{
    auto mask = makeRef<Mask> (width, (int) bytes.size() / width);
    std::copy (bytes.begin(), bytes.end(), mask->pixels);
    return mask;
}

std::vector<int> bytesOf (const Mask& mask) { return { mask.pixels, mask.pixels + mask.getNumPixels() }; }

std::vector<int> redsOf (const Picture& picture)
{
    Mask reds (picture.width, picture.height);
    picture.extractChannel (reds, 1);
    return bytesOf (reds);
}

/** "#" for 255 and "." for 0, rows parted by blanks. */
std::string sketch (const std::vector<int>& bytes, size_t width)
{
    std::string text;

    for (size_t i = 0; i < bytes.size(); ++i)
        text += std::string (i > 0 && i % width == 0 ? " " : "") + (bytes[i] == 255 ? '#' : bytes[i] == 0 ? '.' : '?');

    return text;
}

std::string sketch (const Picture& picture) { return sketch (redsOf (picture), (size_t) picture.width); }
}

TEST (PixelEdits, giveTheBytesOfTheirRules)
{
    const auto other = filled ({ 200, 111, 121, 131 });
    const auto mask = maskOf (1, { 200 });

    struct Case
    {
        const char* name;
        SxRgbaPixel before;
        std::function<void (Picture&)> edit;
        SxRgbaPixel after;
    };

    const Case cases[] = {
        { "premultiplied source",
          { 255, 100, 200, 10 },
          [] (Picture& p) {
              compositeOverPremultipliedSource (p, filled ({ 128, 64, 0, 32 }));
          },
          { 255, 113, 99, 36 } },
        { "mask and opacity",
          { 255, 0, 0, 100 },
          [&] (Picture& p) { compositeThroughMaskWithOpacity (p, filled (red), *mask, 0.5f); },
          { 255, 100, 0, 61 } },
        { "alpha by alpha", { 100, 1, 2, 3 }, [&] (Picture& p) { p.multiplyAlphaBy (other); }, { 78, 1, 2, 3 } },
        { "mix through a mask",
          { 100, 10, 20, 30 },
          [&] (Picture& p) { p.mixWithThroughMask (other, *mask, 0.5f); },
          { 139, 49, 59, 69 } },
        { "toward a colour",
          { 100, 10, 20, 30 },
          [&] (Picture& p) { p.blendTowardColour (other.pixels[0], 0.5f); },
          { 150, 60, 70, 80 } },
        { "premultiply", { 128, 200, 100, 50 }, [] (Picture& p) { p.premultiply(); }, { 128, 100, 50, 25 } },
        { "divide and swap",
          { 128, 100, 50, 25 },
          [] (Picture& p) { p.unpremultiplySwappingRedBlue(); },
          { 128, 49, 99, 199 } },
    };

    for (auto& [name, before, edit, after] : cases)
    {
        auto picture = filled (before);
        edit (picture);
        EXPECT_EQ (picture.pixels[0], after) << name;
    }

    EXPECT_FLOAT_EQ (filled ({ 100, 10, 150, 60 }).getDirectionAt (0.9f, 0), MathConstants<float>::pi * 0.75f);
}

TEST (PixelEdits, leaveThePictureAloneBesideIt)
{
    const auto mask = maskOf (4, std::vector<uint8> (12, 255));
    Image drawn, written;
    filled (red, 4, 3).toJuceImage (drawn);
    SxEllipseShape ellipse;
    ellipse.radius = { 2, 2 };

    for (const SxRect beside : { SxRect (9, 0, 12, 2), SxRect (0, -9, 3, -1) })
    {
        auto picture = filled (white, 4, 3);
        picture.toJuceImage (written);
        picture.fillRect (beside, red);
        picture.mixWith (filled (red, 4, 3), 1, &beside);
        picture.multiplyAlphaBy (Picture (4, 3), &beside);
        picture.readFromJuceImage (drawn, beside);
        compositeThroughMaskWithOpacity (picture, filled (red, 4, 3), *mask, 1, &beside);
        filled (red, 4, 3).writeToJuceImage (written, beside, false);
        EXPECT_TRUE (picture.equals (filled (white, 4, 3)) && Picture (written).equals (picture));

        ellipse.center = { beside.left + 2, beside.top + 2 };
        mask->invert (&beside);
        ellipse.renderFalloffMask (*mask, false, true);
        EXPECT_EQ (bytesOf (*mask), std::vector (12, 255));
    }
}

TEST (PixelEdits, drawCirclesLinesAndFrames)
{
    Picture picture (5, 5);
    picture.drawCircle ({ 2, 2 }, 2, white);
    EXPECT_EQ (sketch (picture), ".###. #...# #...# #...# .###.");

    picture.clearRect ({ 3, 0, 4, 3 });
    EXPECT_EQ (sketch (picture), ".##.. #.... #.... #.... .###.");

    // Both leave the first segment out.
    const std::vector<SxPoint> line { { 0, 0 }, { 4, 0 }, { 4, 3 }, { 1, 3 } };
    Mask mask (5, 5);
    picture.clear();
    drawPolylineInImage (line, picture);
    drawPolylineInMask (line, mask);
    EXPECT_EQ (sketch (picture), "....# ....# ....# .#### .....");
    EXPECT_EQ (bytesOf (mask), redsOf (picture));

    picture.clear();
    picture.drawFramedRectangle ({ 0, 1, 3, 4 }, { 255, 0, 0, 90 }, white, 0, 1);
    EXPECT_EQ (sketch (picture), "..... ####. #..#. #..#. ####.");
    EXPECT_EQ (picture.getPixel (1, 2), SxRgbaPixel (255, 0, 0, 90));

    Picture rounded (20, 20);
    rounded.drawFramedRectangle ({ 0, 0, 19, 19 }, red, white, 8, 2);
    EXPECT_EQ (rounded.getPixel (0, 0), SxRgbaPixel());
    EXPECT_EQ (rounded.getPixel (10, 1), white);
    EXPECT_EQ (rounded.getPixel (10, 3), red);
}

TEST (PixelEdits, drawAndEraseAnEllipsesRimAndHandles)
{
    SxEllipseShape ellipse;
    ellipse.center = { 50, 30 };
    ellipse.radius = { 40, 20 };
    Picture picture (100, 60);

    ellipse.drawOutlineInImage (picture, false);
    const auto rim = picture.getOpaqueBounds (0);
    EXPECT_NEAR (rim.right - rim.left, 80, 1);
    EXPECT_NEAR (rim.bottom - rim.top, 40, 1);
    EXPECT_EQ (picture.getPixel (50, 30), SxRgbaPixel());

    ellipse.drawHandlesInImage (picture, false, 3, 8, true);

    for (auto [x, y] : { std::pair (50, 7), { 93, 30 }, { 50, 53 }, { 7, 30 }, { 58, 30 }, { 50, 22 }, { 53, 30 } })
        EXPECT_EQ (picture.getPixel (x, y), white) << x << " " << y;

    EXPECT_EQ (picture.getPixel (54, 30), SxRgbaPixel (255, 0, 0, 0));

    ellipse.drawOutlineInImage (picture, true);
    ellipse.drawHandlesInImage (picture, true, 3, 8, true);
    EXPECT_TRUE (picture.equals (Picture (100, 60)));
}

TEST (PixelEdits, fillAQuadThroughAMask)
{
    Picture picture (20, 10);
    SxTransform quad ({ 10, 5 }, 0, { 12, 6 });
    quad.updateCorners();
    quad.fillThroughMask (picture, *maskOf (4, { 255, 255, 0, 0 }), { 128, 255, 0, 0 }, nullptr, false, false, 1);
    EXPECT_EQ (picture.getPixel (6, 5), SxRgbaPixel (128, 255, 0, 0));
    EXPECT_EQ (picture.getPixel (14, 5), SxRgbaPixel());
    EXPECT_EQ (picture.getPixel (2, 5), SxRgbaPixel());
}

TEST (PixelCopies, tileAndFrame)
{
    Picture tile (2, 1), row (6, 1);
    tile.pixels[1].red = 200;
    row.fillWithTiles (tile, 2);
    EXPECT_EQ (redsOf (row), (std::vector<int> { 0, 100, 200, 200, 0, 100 }));

    std::vector<Picture> pieces;
    std::vector<Picture*> list;

    for (uint8 i = 1; i <= 9; ++i)
        pieces.push_back (filled ({ 255, i, 0, 0 }));

    for (auto& piece : pieces)
        list.push_back (&piece);

    // Neighbours share an edge, which the later one takes.
    Picture frame (5, 5);
    drawNinePieceFrame (frame, list, 1, { 0, 0, 4, 4 });
    EXPECT_EQ (redsOf (frame),
               (std::vector<int> { 1, 2, 2, 3, 3, 4, 5, 5, 5, 6, 4, 5, 5, 5, 6, 4, 5, 5, 5, 6, 7, 8, 8, 9, 9 }));

    // A wide picture takes the height of the box.
    Picture wide (40, 20);
    wide.shrinkToBox ({ 0, 0, 9, 9 });
    EXPECT_EQ (wide.getBoundsFloat(), Rectangle<float> (20, 10));
}

TEST (PixelCopies, moveRectanglesRowsAndColumns)
{
    Picture first (3, 2), second (3, 2);
    copyAlphaRectToRgbaUnclipped (first, *maskOf (3, { 1, 2, 3, 4, 5, 6 }), { 1, 0, 2, 1 }, { 0, 0 });
    EXPECT_EQ (first.getPixel (1, 1), SxRgbaPixel (6, 6, 6, 6));
    copyRectUnclipped (second, first, { 0, 0, 1, 0 }, { 1, 1 });
    EXPECT_EQ (redsOf (second), (std::vector<int> { 0, 0, 0, 0, 2, 3 }));

    SxRgbaPixel line[3];
    first.getColumn (line, 1);
    second.setColumn (line, 0);
    EXPECT_EQ (redsOf (second), (std::vector<int> { 3, 0, 0, 6, 2, 3 }));
    second.getRow (line, 1);
    second.readPixelIfInside (line[0], 3, 0);
    second.readPixelIfInside (line[1], 0, 0);
    first.setRow (line, 0);
    EXPECT_EQ (redsOf (first), (std::vector<int> { 6, 3, 3, 5, 6, 0 }));

    SxImageRgbaFloat large (3, 2), small (2, 2);
    large.setPixel ({ 1, 2, 3, 4 }, 1, 1);
    small.copyPixelsFrom (large);
    const auto copy = SxImageRgbaFloat::createCopy (&small);
    small.clear();
    EXPECT_EQ (copy->getPixel (1, 1).alpha, 1);
    EXPECT_EQ (copy->getPixel (3, 0).alpha + small.getPixel (1, 1).alpha, 0);
}

TEST (PixelCopies, turnMasksAndFillThemFromFloats)
{
    const auto mask = maskOf (3, { 1, 2, 3, 4, 5, 6 });
    mask->rotateClockwise();
    EXPECT_EQ (mask->width, 2);
    EXPECT_EQ (bytesOf (*mask), (std::vector<int> { 4, 1, 5, 2, 6, 3 }));
    mask->rotate180();
    mask->rotateCounterClockwise();
    EXPECT_EQ (bytesOf (*mask), (std::vector<int> { 6, 5, 4, 3, 2, 1 }));

    const float values[] = { -1, 0.5f, 1, 2 };
    mask->setFromFloatPlane ({ values, 2, 2 });
    EXPECT_EQ (bytesOf (*mask), (std::vector<int> { 0, 127, 4, 255, 255, 1 }));
}
