#include "dormant/extras/selectivemask/MaskMaking.h"

#include "dormant/effects/records/DabStamp.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/extras/selectivemask/MaskMatrices.h"
#include "framework/core/OpenCv.h"

namespace
{
bool hasPixels (const SxImageRgbaBytes* picture)
{
    return picture != nullptr && picture->pixels != nullptr && picture->getNumPixels() > 0;
}

cv::Mat toGrey (const SxImageRgbaBytes& picture)
{
    cv::Mat colours, grey;
    rgbaToBgrMat (picture, colours);
    cv::cvtColor (colours, grey, cv::COLOR_BGR2GRAY);
    return grey;
}

cv::Mat square (int side) { return cv::getStructuringElement (cv::MORPH_RECT, { side, side }); }
} // namespace

int computeSourceStamp (const SxImageRgbaBytes* picture)
{
    if (! hasPixels (picture))
        return 0;

    constexpr int samplesPerSide = 64;
    const auto place = [] (int sample, int side) { return (int) (((float) sample + 0.5f) / samplesPerSide * side); };

    uint32 hash = 2166136261; // FNV-1a
    const auto add = [&hash] (int value) { hash = (hash ^ (uint32) value) * 16777619; };

    add (picture->width);
    add (picture->height);

    for (int row = 0; row < samplesPerSide; ++row)
    {
        for (int column = 0; column < samplesPerSide; ++column)
        {
            const auto pixel = picture->getPixel (place (column, picture->width), place (row, picture->height));
            add (pixel.red);
            add (pixel.green);
            add (pixel.blue);
        }
    }

    return (int) (hash & 0x7fffffff);
}

void makeEdgeMask (const SxImageRgbaBytes* picture, SxImageAlphaByte* mask)
{
    if (! hasPixels (picture) || mask == nullptr)
        return;

    cv::Mat edges;
    cv::Canny (toGrey (*picture), edges, 100, 200);
    cv::dilate (edges, edges, square (5));
    matToMask (edges, *mask);
}

void makeDetailMask (const SxImageRgbaBytes* picture, SxImageAlphaByte* mask)
{
    if (! hasPixels (picture) || mask == nullptr)
        return;

    cv::Mat curvature, energy, detail;
    cv::Laplacian (toGrey (*picture), curvature, CV_32F);
    cv::boxFilter (curvature.mul (curvature), energy, -1, { 31, 31 });
    cv::normalize (energy, detail, 0, 255, cv::NORM_MINMAX, CV_8U);
    cv::threshold (detail, detail, 40, 255, cv::THRESH_BINARY);
    cv::morphologyEx (detail, detail, cv::MORPH_CLOSE, square (9));
    matToMask (detail, *mask);
}

void stampDabValue (SxImageAlphaByte& mask, const SxPoint& point, uint8 value, SxBrush& brush)
{
    constexpr int faintRim = 24;

    DabStamp (*brush.getScaledDab (1), point, areaOf (nullptr, mask))
        .forEachCovered (
            [&] (int x, int y, int coverage)
            {
                if (coverage > faintRim)
                    mask.getRowPointer (y)[x] = value;
            });
}
