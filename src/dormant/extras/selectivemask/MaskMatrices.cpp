#include "dormant/extras/selectivemask/MaskMatrices.h"

#include "framework/core/OpenCv.h"

namespace
{
// Matrices on the rasters' own memory. Colours lie there as alpha, red, green, blue.
cv::Mat wrap (const SxImageAlphaByte& mask) { return { mask.height, mask.width, CV_8UC1, mask.pixels }; }
cv::Mat wrap (const SxImageRgbaBytes& picture) { return { picture.height, picture.width, CV_8UC4, picture.pixels }; }
} // namespace

void rgbaToBgrMat (const SxImageRgbaBytes& picture, cv::Mat& colours)
{
    colours.create (picture.height, picture.width, CV_8UC3);
    cv::mixChannels (wrap (picture), colours, { 3, 0, 2, 1, 1, 2 });
}

void bgrMatToRgba (const cv::Mat& colours, SxImageRgbaBytes& picture)
{
    picture.fill ({ 255, 0, 0, 0 });
    cv::mixChannels (colours, wrap (picture), { 0, 3, 1, 2, 2, 1 });
}

void maskToMat (const SxImageAlphaByte& mask, cv::Mat& bytes) { wrap (mask).copyTo (bytes); }

void matToMask (const cv::Mat& bytes, SxImageAlphaByte& mask)
{
    if (bytes.size() == cv::Size (mask.width, mask.height))
        bytes.copyTo (wrap (mask));
}

void hintsAndCurvesToGrabCutLabels (const SxImageAlphaByte& hints, const SxImageAlphaByte* curveMask, cv::Mat& labels)
{
    labels.create (hints.height, hints.width, CV_8UC1);
    labels.setTo (cv::GC_PR_BGD);

    if (curveMask != nullptr)
        labels.setTo (cv::GC_PR_FGD, wrap (*curveMask) >= 128);

    labels.setTo (cv::GC_FGD, wrap (hints) == foregroundHint);
    labels.setTo (cv::GC_BGD, wrap (hints) == backgroundHint);
}

void hintsToGrabCutLabels (const SxImageAlphaByte& hints, cv::Mat& labels)
{
    hintsAndCurvesToGrabCutLabels (hints, nullptr, labels);
}

void grabCutLabelsToMask (const cv::Mat& labels, SxImageAlphaByte& mask)
{
    matToMask ((labels == cv::GC_FGD) | (labels == cv::GC_PR_FGD), mask);
}

void grabCutLabelsToHints (const cv::Mat& labels, SxImageAlphaByte& hints)
{
    matToMask (((labels == cv::GC_FGD) & foregroundHint) | ((labels == cv::GC_BGD) & backgroundHint), hints);
}
