#include "engine/vectorize/GraphCut.h"

#include "framework/core/toolkit.h"

namespace
{
constexpr int coarseSide = 320;

class RepeatableRandom
{
public:
    RepeatableRandom() { cv::theRNG().state = 0x004b454c56414e45; }
    ~RepeatableRandom() { cv::theRNG().state = savedState; }

private:
    const uint64 savedState = cv::theRNG().state;
};

void runGrabCut (const cv::Mat& colours, cv::Mat& labels, int iterations, const CancelCallback& cancelled)
{
    cv::Mat background, foreground;

    for (int i = 0; i < iterations; ++i)
    {
        throwIfCancelled (cancelled);
        cv::grabCut (colours, labels, {}, background, foreground, 1, i == 0 ? cv::GC_INIT_WITH_MASK : cv::GC_EVAL);
    }

    throwIfCancelled (cancelled);
}

/** Sure labels outlast the shrinking however thin they are. */
cv::Mat shrinkLabels (const cv::Mat& labels, cv::Size size)
{
    cv::Mat small;
    cv::resize (labels, small, size, 0, 0, cv::INTER_NEAREST);

    for (int sure : { cv::GC_BGD, cv::GC_FGD })
    {
        cv::Mat share;
        cv::resize (labels == sure, share, size, 0, 0, cv::INTER_AREA);
        small.setTo (sure, share > 0);
    }

    return small;
}

/** Makes every probable label sure that lies away from the border which a small copy has shown. */
void settleInterior (const cv::Mat& smallLabels, cv::Mat& labels)
{
    const cv::Mat subject = (smallLabels & 1) != 0, isProbable = labels >= cv::GC_PR_BGD;
    const auto reach = cv::getStructuringElement (cv::MORPH_ELLIPSE, { 5, 5 });
    cv::Mat inner, outer;
    cv::erode (subject, inner, reach);
    cv::dilate (subject, outer, reach);
    cv::resize (inner, inner, labels.size(), 0, 0, cv::INTER_NEAREST);
    cv::resize (outer, outer, labels.size(), 0, 0, cv::INTER_NEAREST);
    labels.setTo (cv::GC_FGD, isProbable & inner);
    labels.setTo (cv::GC_BGD, isProbable & (outer == 0));
}
} // namespace

// GrabCut takes up to half a minute for a photograph with a soft background, and cannot be stopped. So a small copy
// decides where the subject is, and only the surroundings of its border are looked at in full.
void cutGraph (const cv::Mat& colours, cv::Mat& labels, const CancelCallback& cancelled)
{
    const RepeatableRandom repeatable;
    const auto scale = (double) coarseSide / jmax (colours.cols, colours.rows);
    int iterations = 2;

    if (scale < 1)
    {
        const cv::Size size (jmax (1, roundToInt (colours.cols * scale)), jmax (1, roundToInt (colours.rows * scale)));
        auto smallLabels = shrinkLabels (labels, size);

        if (hasBothSides (smallLabels))
        {
            cv::Mat smallColours;
            cv::resize (colours, smallColours, size, 0, 0, cv::INTER_AREA);
            runGrabCut (smallColours, smallLabels, iterations, cancelled);
            settleInterior (smallLabels, labels);
            iterations = 1;
        }
    }

    if (hasBothSides (labels))
        runGrabCut (colours, labels, iterations, cancelled);
}
