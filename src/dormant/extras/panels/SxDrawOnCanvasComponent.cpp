#include "dormant/extras/panels/SxDrawOnCanvasComponent.h"

#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/support/PixelLoops.h"
#include "framework/core/ExpandBounds.h"
#include "framework/core/Polyline.h"

namespace
{
constexpr SxPoint dialogPadSize { 700, 250 };
constexpr float dabsPerWidth = 7;
} // namespace

SxDrawOnCanvasComponent::SxDrawOnCanvasComponent (const String& name, SxDrawOnCanvasComponentCallback* owner)
    : SxComponent (name)
    , callback (owner)
    , brush (std::make_unique<SxBrush> (15.0f))
{
}

SxDrawOnCanvasComponent::~SxDrawOnCanvasComponent() = default;

void SxDrawOnCanvasComponent::blankMask()
{
    if (mask != nullptr)
        std::fill_n (mask->pixels, mask->getNumPixels(), 255);
}

void SxDrawOnCanvasComponent::clearDrawing()
{
    blankMask();
    setStrokes ({});
}

void SxDrawOnCanvasComponent::setStrokes (PadStrokes newStrokes)
{
    strokes = std::move (newStrokes);
    strokeOpen = false;
    refreshDisplay();
}

void SxDrawOnCanvasComponent::setMask (SxImageAlphaByte* newMask)
{
    mask = newMask;

    if (mask != nullptr)
        mask->toJuceImage (displayImage);
}

void SxDrawOnCanvasComponent::setBrushDiameter (float diameter)
{
    brush = std::make_unique<SxBrush> (std::trunc (diameter));
}

void SxDrawOnCanvasComponent::refreshDisplay()
{
    setMask (mask);
    repaint();
}

void SxDrawOnCanvasComponent::redrawStrokes()
{
    if (mask == nullptr)
        return;

    blankMask();

    for (auto line : strokes)
    {
        for (auto& point : line)
            point.scaleForFit ({ (float) mask->width, (float) mask->height }, dialogPadSize, 1);

        smoothPolyline (line, 1);

        for (auto& point : line)
            mask->eraseDab (nullptr, point, *brush, 1);
    }

    refreshDisplay();
}

Point<float> SxDrawOnCanvasComponent::getMaskScale() const
{
    return { (float) mask->width / (float) jmax (1, getWidth()), (float) mask->height / (float) jmax (1, getHeight()) };
}

int SxDrawOnCanvasComponent::getDabWidth() const { return brush->getScaledDab (1)->width; }

void SxDrawOnCanvasComponent::updateDisplayArea (const SxRect& padArea)
{
    if (mask == nullptr || ! displayImage.isARGB())
        return;

    const auto scale = getMaskScale();
    const SxRect inMask (padArea.left * scale.x, padArea.top * scale.y, padArea.right * scale.x,
                         padArea.bottom * scale.y);
    const Image::BitmapData shown (displayImage, Image::BitmapData::readWrite);

    forEachPositionInOrder (areaOf (&inMask, *mask, shown),
                            [&] (int x, int y)
                            {
                                const auto grey = pixelAt (*mask, x, y);
                                shown.setPixelColour (x, y, Colour (grey, grey, grey));
                            });
}

void SxDrawOnCanvasComponent::paint (Graphics& g)
{
    g.fillAll (Colours::red);

    if (mask != nullptr)
        g.drawImage (displayImage, getLocalBounds().toFloat());
}

void SxDrawOnCanvasComponent::extendStroke (const SxPoint& point)
{
    strokes.back().push_back (point);

    const auto scale = getMaskScale();
    mask->eraseDab (nullptr, { point.x * scale.x, point.y * scale.y }, *brush, 1);

    // On a mask smaller than the pad a dab looks larger than it is.
    const float reach = (float) (getDabWidth() / 2 + 1) / jlimit (0.001f, 1.0f, jmin (scale.x, scale.y));
    expandBounds (dirtyArea, { point.x - reach, point.y - reach, point.x + reach, point.y + reach });
}

void SxDrawOnCanvasComponent::showDirtyArea()
{
    const auto area = std::exchange (dirtyArea, kUnsetRect);

    if (area.isUnset())
        return;

    updateDisplayArea (area);
    repaint (Rectangle<float>::leftTopRightBottom (area.left, area.top, area.right + 1, area.bottom + 1)
                 .getSmallestIntegerContainer());

    if (auto* peer = getPeer())
        peer->performAnyPendingRepaintsNow();
}

void SxDrawOnCanvasComponent::mouseDown (const MouseEvent& e)
{
    if (! canDraw())
        return;

    strokes.emplace_back();
    strokeOpen = true;
    extendStroke ({ (float) e.x, (float) e.y });
    showDirtyArea();
}

void SxDrawOnCanvasComponent::mouseDrag (const MouseEvent& e)
{
    if (! canDraw() || ! strokeOpen)
        return;

    const SxPoint last = strokes.back().back(), pointer ((float) e.x, (float) e.y);
    const float distance = pointDistance (last, pointer), spacing = (float) getDabWidth() / dabsPerWidth;

    if (spacing <= 0)
        extendStroke (pointer);

    // What is left of the way counts for the next drag.
    for (int step = 1, steps = spacing > 0 ? (int) (distance / spacing) : 0; step <= steps; ++step)
    {
        const float share = spacing * (float) step / distance;
        extendStroke ({ jmap (share, last.x, pointer.x), jmap (share, last.y, pointer.y) });
    }

    showDirtyArea();
}

void SxDrawOnCanvasComponent::mouseUp (const MouseEvent&)
{
    if (! std::exchange (strokeOpen, false))
        return;

    repaint();

    if (callback != nullptr)
        callback->strokesChanged (this, strokes);
}
