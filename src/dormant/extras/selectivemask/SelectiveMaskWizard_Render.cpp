#include "dormant/effects/records/MaskTracing.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/support/Bytes.h"
#include "dormant/extras/selectivemask/MaskMaking.h"
#include "dormant/extras/selectivemask/MaskMatrices.h"
#include "dormant/extras/selectivemask/SelectiveMaskWizard.h"
#include "engine/vectorize/Saliency.h"
#include "framework/core/OpenCv.h"
#include "framework/core/SharedHelpers.h"
#include "framework/image/Compositing.h"
#include "framework/image/PixelArea.h"
#include "framework/image/ResampleMode.h"

#include <iostream>

namespace
{
constexpr SxRgbaPixel foregroundHintColour { 127, 0, 255, 0 }, backgroundHintColour { 127, 255, 0, 0 };
constexpr SxRgbaPixel resultTint { 165, 0, 0, 255 };

/** A stored stroke with one of these as its diameter stands for an automatic mask. */
enum AutomaticStep
{
    invertedDetailStep = -5,
    detailStep,
    invertedEdgeStep,
    edgeStep
};

bool tossCoin() { return randomUnitFloat() > 0.5f; }

void fitBrush (std::unique_ptr<SxBrush>& brush, float diameter, float softness)
{
    if (const float wholePixels = std::trunc (diameter); brush == nullptr || brush->diameter != wholePixels)
    {
        brush = std::make_unique<SxBrush> (wholePixels, softness, 1.0f);
        brush->rebuildDab();
    }
}
} // namespace

/** What GrabCut works on, at half the picture's size. */
struct SelectiveMaskWizard::Matrices
{
    void cut()
    {
        constexpr int iterations = 3;

        try
        {
            cv::grabCut (colourMatrix, labelMatrix, {}, backgroundModel, foregroundModel, iterations,
                         cv::GC_INIT_WITH_MASK);
        }
        catch (const cv::Exception& e) // without samples of both sides; the labels stand as they are
        {
            std::cout << "exception caught: " << e.what() << std::endl;
        }
    }

    cv::Mat backgroundModel = cv::Mat::zeros (1, 65, CV_64F), foregroundModel = cv::Mat::zeros (1, 65, CV_64F);
    cv::Mat labelMatrix, colourMatrix;
};

// Hints and overlays

SxRef<SxImageAlphaByte> SelectiveMaskWizard::newMask() const
{
    return makeRef<SxImageAlphaByte> (sourcePicture->width, sourcePicture->height);
}

void SelectiveMaskWizard::clearHints()
{
    hintMask = newMask();
    strokeOverlay = makeRef<SxImageRgbaBytes> (hintMask->width, hintMask->height);
    publish (strokeOverlayPicture, nullptr);
    modelsValid = painting = false;
}

void SelectiveMaskWizard::fitBrushes (float brushDiameter)
{
    fitBrush (softBrush, brushDiameter, 0.65f);
    fitBrush (hardBrush, brushDiameter, 0.05f);
}

void SelectiveMaskWizard::stampHint (const SxPoint& point, bool background)
{
    stampDabValue (*hintMask, point, background ? backgroundHint : foregroundHint, *hardBrush);
    strokeOverlay->paintDab (nullptr, point, background ? backgroundHintColour : foregroundHintColour, *softBrush, 1);
}

/** Hands a copy of the overlay, or nothing, to the document's paint. */
void SelectiveMaskWizard::publish (Image& shown, const SxImageRgbaBytes* overlay)
{
    Image picture;

    if (overlay != nullptr)
        overlay->toJuceImage (picture);

    const ScopedLock lock (pictureLock);
    std::swap (shown, picture);
}

void SelectiveMaskWizard::tintResult (SxRgbaPixel tint)
{
    resultOverlay = SxImageRgbaBytes::createCopy (sourcePicture);
    fillColourThroughMask (*resultOverlay, tint, *resultMask);
    publish (resultOverlayPicture, resultOverlay.get());
}

void SelectiveMaskWizard::replayStrokes()
{
    refinePending = false;

    if (maskData.strokes.empty())
        maskData.fillCurves (*hintMask);

    for (auto& stroke : maskData.strokes)
    {
        if (const int marker = toInt (stroke.mDiameter); marker >= invertedDetailStep && marker <= edgeStep)
        {
            replayAutomaticStep (marker);
            continue;
        }

        fitBrushes (stroke.mDiameter);
        const bool background = stroke.strokeStyle != SxStroke::paintStyle;

        for (auto& point : stroke.mLine)
        {
            stampHint (point, background);
            refinePending |= ! background;
        }
    }

    publish (strokeOverlayPicture, strokeOverlay.get());
    replayPending = false;
}

void SelectiveMaskWizard::replayAutomaticStep (int marker)
{
    (marker >= invertedEdgeStep ? makeEdgeMask : makeDetailMask) (sourcePicture, hintMask.get());

    if (marker == invertedEdgeStep || marker == invertedDetailStep)
        hintMask->invert();

    refinePending = true;
}

// The render

void SelectiveMaskWizard::renderMask()
{
    resultMask = newMask();

    if (replayPending)
        replayStrokes();

    if (std::exchange (autoDetailPending, false))
        makeEdgeOrDetailMask();

    const bool hasSubjectHints = std::exchange (autoSubjectPending, false) && makeSubjectHints();

    if (std::exchange (refinePending, false) || hasSubjectHints)
        refineMask();
    else
        maskData.fillCurves (*resultMask);

    // They serve once: as certain hints they would hold out against every stroke of the user.
    if (hasSubjectHints)
        hintMask = newMask();

    tintResult (resultTint);
}

void SelectiveMaskWizard::traceCurves (const SxImageAlphaByte& mask)
{
    maskData.curves.clear();
    traceMaskToBezierCurves (maskData.curves, mask, 0, 25, 256, 0.4f);
}

void SelectiveMaskWizard::makeEdgeOrDetailMask()
{
    settings.reset();
    settings.Mode = SelectiveMaskSettings::edgesOrDetail;
    settings.UseCanny = tossCoin();
    settings.Invert = tossCoin();
    settings.SourceStamp = computeSourceStamp (sourcePicture);

    const auto mask = newMask();
    (settings.UseCanny ? makeEdgeMask : makeDetailMask) (sourcePicture, mask.get());

    if (settings.Invert)
        mask->invert();

    traceCurves (*mask);
}

/** False, and nothing has changed, without a network that works. */
bool SelectiveMaskWizard::makeSubjectHints()
{
    constexpr int leastSubject = 170, mostBackground = 40;
    const auto saliency = newMask();

    if (! computeSaliencyMask (sourcePicture, saliency.get(), "u2netp"))
        return false;

    maskData.clear();
    clearHints();
    makeTrimap (saliency.get(), hintMask.get(), leastSubject, mostBackground);
    modified = true;

    settings.reset();
    settings.Mode = SelectiveMaskSettings::subject;
    settings.UseCanny = tossCoin();
    settings.BandCount = 1;
    settings.SourceStamp = computeSourceStamp (sourcePicture);
    return true;
}

void SelectiveMaskWizard::refineMask()
{
    const int width = jmax (1, sourcePicture->width / 2), height = jmax (1, sourcePicture->height / 2);

    const auto colours = SxImageRgbaBytes::createCopy (sourcePicture);
    colours->resize (width, height, ResampleMode::areaAverage);

    // Not averaged: half a foreground hint would read as a background hint.
    const auto hints = SxImageAlphaByte::createCopy (hintMask.get());
    hints->resizeInPlace (width, height, ResampleMode::nearest);

    const auto outlined = newMask();
    maskData.fillCurves (*outlined);
    outlined->resizeInPlace (width, height, ResampleMode::areaAverage);

    if (! std::exchange (modelsValid, true))
        matrices = std::make_shared<Matrices>();

    rgbaToBgrMat (*colours, matrices->colourMatrix);
    hintsAndCurvesToGrabCutLabels (*hints, outlined.get(), matrices->labelMatrix);
    matrices->cut();

    SxImageAlphaByte selected (width, height);
    grabCutLabelsToMask (matrices->labelMatrix, selected);
    selected.resizeInPlace (resultMask->width, resultMask->height, ResampleMode::bilinear);
    resultMask->copyFrom (selected);
    traceCurves (*resultMask);
}
