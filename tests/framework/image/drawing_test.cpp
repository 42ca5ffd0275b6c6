#include "framework/core/CheckedImage.h"
#include "framework/core/SxEllipseShape.h"
#include "framework/core/SxTransform.h"
#include "framework/image/GeometryDrawing.h"

#include <gtest/gtest.h>

namespace
{
int sumOf (const SxImageAlphaByte& mask) { return std::accumulate (mask.pixels, mask.pixels + mask.getNumPixels(), 0); }

SxTransform makeQuad (float x, float y, float width, float height, double angle = 0)
{
    return { { x, y }, angle, { width, height } };
}
}

TEST (ToolkitImages, convertBothWaysByTheirRules)
{
    auto raster = makeRef<SxImageRgbaBytes> (3, 1);
    raster->setPixel ({ 128, 255, 0, 0 }, 0, 0);
    raster->setPixel ({ 255, 255, 255, 255 }, 1, 0);
    raster->setPixel ({ 0, 9, 9, 9 }, 2, 0);

    const auto bytesAt = [] (const Image& image, int x)
    {
        const Image::BitmapData bitmap (image, Image::BitmapData::readOnly);
        auto* p = bitmap.getPixelPointer (x, 0);
        return std::vector<int> (p, p + 4); // blue, green, red, alpha
    };

    Image image;
    raster->toJuceImage (image);
    EXPECT_EQ (bytesAt (image, 0), (std::vector<int> { 0, 0, 128, 128 }));
    EXPECT_EQ (bytesAt (image, 1), (std::vector<int> { 255, 255, 255, 255 }));

    Image written (Image::ARGB, 3, 1, true);
    raster->writeToJuceImage (written, {}, true);
    EXPECT_EQ (bytesAt (written, 0), (std::vector<int> { 0, 0, 127, 128 }));
    EXPECT_EQ (bytesAt (written, 1), (std::vector<int> { 254, 254, 254, 255 }));

    const SxImageRgbaBytes back (image);
    EXPECT_EQ (back.getPixel (0, 0), raster->getPixel (0, 0));
    EXPECT_EQ (back.getPixel (2, 0), SxRgbaPixel());

    // The toolkit's image lives on without the raster, also as a copy.
    raster = nullptr;
    const auto copy = image.createCopy();
    Graphics (copy).fillAll (Colours::blue);
    EXPECT_EQ (bytesAt (image, 0), (std::vector<int> { 0, 0, 128, 128 }));

    Image grey (Image::SingleChannel, 1, 1, true);
    Image::BitmapData (grey, Image::BitmapData::writeOnly).data[0] = 77;
    EXPECT_EQ (SxImageRgbaBytes (grey).getPixel (0, 0), SxRgbaPixel (255, 77, 77, 77));
}

TEST (ToolkitImages, endWithoutMemoryAsTheRastersDo)
{
    EXPECT_THROW (createCheckedImage (Image::ARGB, 1 << 28, 1 << 30, false), std::bad_alloc);
    EXPECT_EQ (createCheckedImage (Image::ARGB, 3, 2, true).getPixelAt (2, 1), Colour());
}

TEST (ToolkitImages, shareARastersMemory)
{
    SxImageRgbaBytes raster (4, 4);
    raster.fill ({ 255, 10, 20, 30 });
    Image image;
    raster.convertToJuceImageInPlace (image);
    EXPECT_EQ (image.getPixelAt (1, 1), Colour (10, 20, 30));
    image.setPixelAt (1, 1, Colour (1, 2, 3));
    EXPECT_EQ (raster.getPixel (1, 1), SxRgbaPixel (3, 2, 1, 255));
}

TEST (GeometryDrawing, fillsPolygonsInsideTheirEdges)
{
    std::vector<SxPoint> square { { 0, 0 }, { 10, 0 }, { 10, 10 }, { 0, 10 } };
    SxImageAlphaByte mask (20, 20);
    fillPolygonInMask (square, mask, 255);
    EXPECT_EQ (square.size(), 5u);
    EXPECT_EQ (mask.getBoundsAboveThreshold (0), SxRect (1, 0, 9, 9));
    EXPECT_EQ (sumOf (mask), 90 * 255);

    // A star far over the edges, with a hole in the middle by the even-odd rule.
    std::vector<SxPoint> star;

    for (int i = 0; i < 5; ++i)
        star.emplace_back (50 + 60 * std::sin (i * 4 * MathConstants<float>::pi / 5),
                           50 - 60 * std::cos (i * 4 * MathConstants<float>::pi / 5));

    SxImageAlphaByte large (100, 80);
    fillPolygonInMask (star, large, 1);
    EXPECT_EQ (large.getRowPointer (50)[50], 0);
    EXPECT_EQ (large.getRowPointer (15)[50], 1);
    EXPECT_EQ (large.getRowPointer (35)[75], 1);
    EXPECT_EQ (large.getRowPointer (75)[50], 0);

    std::vector<SxPoint> endless { { -1e30f, -1e30f }, { 1e30f, -1e30f }, { 1e30f, 1e30f }, { -1e30f, 1e30f } };
    fillPolygonInMask (endless, mask, 1);
    EXPECT_EQ (sumOf (mask), 20 * 20);
}

TEST (QuadDrawing, drawsThePictureWhereTheQuadIs)
{
    SxImageRgbaBytes picture (2, 2), canvas (40, 30);
    picture.setPixel ({ 255, 255, 0, 0 }, 0, 0);
    picture.setPixel ({ 255, 0, 255, 0 }, 1, 0);
    picture.setPixel ({ 255, 0, 0, 255 }, 0, 1);

    makeQuad (20, 15, 20, 10).drawImage (canvas, picture, nullptr, true, false, 1);
    EXPECT_EQ (canvas.getOpaqueBounds (0), SxRect (10, 10, 29, 19));
    EXPECT_EQ (canvas.getPixel (10, 10), picture.getPixel (0, 0));
    EXPECT_EQ (canvas.getPixel (20, 14), picture.getPixel (1, 0));
    EXPECT_EQ (canvas.getPixel (19, 15), picture.getPixel (0, 1));
    EXPECT_EQ (canvas.getPixel (20, 15), SxRgbaPixel());

    // Positive angles turn counter-clockwise: the top left colour comes to the bottom left.
    canvas.clear();
    makeQuad (20, 15, 20, 20, MathConstants<double>::halfPi).drawImage (canvas, picture, nullptr, false, false, 0.5f);
    EXPECT_EQ (canvas.getPixel (13, 22).alpha, 127);
    EXPECT_GE (canvas.getPixel (13, 22).red, 254);
    EXPECT_GE (canvas.getPixel (13, 8).green, 254);

    // Only where both quads are, and only in the clip rectangle.
    canvas.clear();
    picture.fill ({ 255, 1, 2, 3 });
    const SxRect clip (0, 0, 39, 13);
    makeQuad (20, 15, 20, 10).drawImageClipped (canvas, picture, makeQuad (30, 15, 20, 30), &clip, false);
    EXPECT_EQ (canvas.getOpaqueBounds (0), SxRect (20, 10, 29, 13));
}

TEST (QuadDrawing, drawsMasksAndFrames)
{
    SxImageAlphaByte full (4, 4), mask (40, 30);
    std::fill_n (full.pixels, 16, (uint8) 255);
    makeQuad (20, 15, 20, 10).drawMask (mask, full, nullptr, false, true, 0.5f);
    makeQuad (20, 15, 20, 10).drawMask (mask, full, nullptr, false, true, 0.5f);
    EXPECT_EQ (mask.getRowPointer (15)[20], 127 + 128 * 127 / 255);
    EXPECT_EQ (mask.getBoundsAboveThreshold (0), SxRect (10, 10, 29, 19));

    SxImageAlphaByte covered (40, 30), frame (40, 30);
    makeQuad (20, 15, 20, 10).drawCoverage (covered, nullptr, false);
    EXPECT_EQ (sumOf (covered), 200 * 255);

    // The band is max (20, 10) * 0.08 = 1.6 wide.
    makeQuad (20, 15, 20, 10).drawFrameMask (frame, 1, nullptr);
    EXPECT_EQ (frame.getRowPointer (15)[11], 255);
    EXPECT_EQ (frame.getRowPointer (15)[12], 153); // 0.6 of the way through the soft border
    EXPECT_EQ (frame.getRowPointer (15)[20], 0);
}

TEST (EllipseDrawing, fallsOffFromTheCentreToTheRim)
{
    SxEllipseShape ellipse;
    ellipse.center = { 50, 40 };
    ellipse.radius = { 30, 20 };
    ellipse.inner = 0.5;

    SxImageAlphaByte mask (100, 80);
    ellipse.renderFalloffMask (mask, false, false);
    EXPECT_LE (mask.getRowPointer (40)[60], 1);
    EXPECT_GE (mask.getRowPointer (40)[81], 253);
    EXPECT_NEAR (mask.getRowPointer (55)[50], 127.5, 3); // three quarters of the way down

    SxImageRgbaBytes picture (100, 80);
    ellipse.renderFalloffInImage (picture, { 255, 9, 9, 9 }, true);
    EXPECT_EQ (picture.getPixel (50, 40), SxRgbaPixel (255, 9, 9, 9));
    EXPECT_EQ (picture.getPixel (5, 5), SxRgbaPixel());

    SxImageAlphaByte rim (100, 80);
    ellipse.drawOutlineInMask (rim, false);
    const auto bounds = rim.getBoundsAboveThreshold (0);
    EXPECT_NEAR (bounds.left, 20, 1);
    EXPECT_NEAR (bounds.bottom, 60, 1);
    ellipse.drawOutlineInMask (rim, true);
    EXPECT_EQ (sumOf (rim), 0);
}
