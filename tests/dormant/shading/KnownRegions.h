#pragma once

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/shading/superpixels/SeedsSegmenter.h"
#include "framework/core/OpenCv.h"

#define int64 cvInt64
#define uint64 cvUint64
#include <opencv2/ximgproc/seeds.hpp>
#include <opencv2/ximgproc/slic.hpp>
#undef int64
#undef uint64

/** A noisy picture of wavy cells in random colours, for our segmentations and OpenCV's. */
struct KnownRegions
{
    KnownRegions (int width, int height, int cellSide)
        : truth (width, height)
        , picture (width, height)
    {
        Random random (3);
        std::vector<SxRgbaPixel> colours (64);

        for (auto& colour : colours)
            colour = SxRgbaPixel ((uint32) random.nextInt());

        const auto cellOf = [side = (float) cellSide] (int along, int across)
        { return (int) ((float) along / side + 0.4f + 0.3f * std::sin ((float) across / side * 3)) % 8; };

        forEachPositionInOrder (areaOf (nullptr, truth),
                                [&] (int x, int y)
                                {
                                    const int cell = pixelAt (truth, x, y) = cellOf (y, x) * 8 + cellOf (x, y);
                                    pixelAt (picture, x, y) = mapColours (
                                        [&] (int level) { return 20 + level * 3 / 4 + random.nextInt (25); },
                                        withAlpha (colours[(size_t) cell], 255));
                                });

        picture.toLabBytesInto (*lab);
        std::transform (lab->pixels, lab->pixels + lab->getNumPixels(), labMat[0],
                        [] (SxRgbaPixel p) { return cv::Vec3b (p.red, p.green, p.blue); });
    }

    LabelPlane truth;
    SxImageRgbaBytes picture;
    const SxRef<SxImageRgbaBytes> lab = makeRef<SxImageRgbaBytes> (picture.width, picture.height);
    cv::Mat3b labMat = cv::Mat3b (picture.height, picture.width);
};
