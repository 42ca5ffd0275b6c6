#include "dormant/extras/tools/DabbingTool.h"

#include "dormant/effects/support/Bytes.h"
#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/core/ExpandBounds.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/host/DocumentHost.h"

DabbingTool::DabbingTool (const String& name, const Image& normal, const Image& over, const Image& down,
                          bool shouldErase)
    : SingleInputTool (name, normal, over, down)
    , erases (shouldErase)
{
    replaceBrush (brushSize, brushOpacity);
}

void DabbingTool::setActive (bool on)
{
    SingleInputTool::setActive (on);
    refreshToolState();

    for (auto* control : { linkedControl1, linkedControl2 })
        if (control != nullptr)
            control->setEnabled (on);
}

// The brush

void DabbingTool::replaceBrush (float diameter, float opacity)
{
    brush = std::make_unique<SxBrush> (std::trunc (diameter), brushSoftness, opacity);
    brush->rebuildDab();
}

void DabbingTool::applySettings()
{
    replaceBrush (brushSize, brushOpacity);

    if (active && documentView != nullptr)
        refreshToolState();
}

void DabbingTool::setBrushOpacity (float opacity)
{
    brushOpacity = opacity;
    applySettings();
}

void DabbingTool::setBrushSize (float size)
{
    brushSize = size;
    applySettings();
}

void DabbingTool::setBrushSoftness (float softness)
{
    brushSoftness = softness;
    applySettings();
}

// Strokes

float DabbingTool::pressureOf (const MouseEvent& event) { return event.isPressureValid() ? event.pressure : 1.0f; }

SxPoint DabbingTool::brushPointOf (const MouseEvent& event) const
{
    auto* callback = getCallback();
    return callback != nullptr ? callback->adjustPoint (imagePointOf (event)) : imagePointOf (event);
}

SxRect DabbingTool::dabArea (const SxPoint& point) const
{
    return squareAround (point, (float) (brush->getScaledDab (1)->width / 2 + areaMargin));
}

std::vector<SxPoint> DabbingTool::dabPlacesUpTo (const SxPoint& point) const
{
    const auto width = (float) brush->getScaledDab (1)->width;
    const float spacing = getCallback() != nullptr ? getCallback()->dabSpacing (width) : width / 5;

    if (spacing <= 0)
        return { point };

    std::vector<SxPoint> places;

    for (int i = 1, count = toInt (pointDistance (lastPoint, point) / spacing); i <= count; ++i)
        places.push_back (pointTowards (lastPoint, point, (double) spacing * i));

    return places;
}

SxRect DabbingTool::stampOnce (const MouseEvent& event)
{
    lastPoint = brushPointOf (event);
    stamp (lastPoint, pressureOf (event));

    const SxRect area = dabArea (lastPoint);
    requestRender (area);
    return area;
}

void DabbingTool::inputPressed (const MouseEvent& event)
{
    strokePainted = false;
    dirtyArea = stampOnce (event);
}

void DabbingTool::inputDragged (const MouseEvent& event)
{
    const SxPoint point = brushPointOf (event);
    const auto places = dabPlacesUpTo (point);

    if (places.empty())
        return;

    SxRect area = dabArea (point);

    for (auto& place : places)
    {
        stamp (place, pressureOf (event));
        expandBounds (area, dabArea (place));
    }

    lastPoint = point;
    strokePainted = true;
    expandBounds (dirtyArea, area);
    requestRender (area);
}

void DabbingTool::inputReleased (const MouseEvent& event)
{
    if (! strokePainted)
        expandBounds (dirtyArea, stampOnce (event));

    repaintCanvas(); // the preview goes
}

// Painting

SxRef<SxImageRgbaBytes> DabbingTool::cursorPictureOf (const SxImageAlphaByte& dab, uint8 greyUpTo)
{
    auto picture = makeRef<SxImageRgbaBytes> (dab.width, dab.height);
    std::transform (dab.pixels, dab.pixels + dab.getNumPixels(), picture->pixels,
                    [greyUpTo] (uint8 strength)
                    {
                        const uint8 grey = strength <= greyUpTo ? 150 : 255;
                        return SxRgbaPixel (strength, grey, grey, grey);
                    });
    return picture;
}

void DabbingTool::drawOverDocument (Graphics& g, const SxImageRgbaBytes& picture) const
{
    const SxRect shown = documentView->imageRectToView ({ 0, 0, (float) picture.width, (float) picture.height });
    const auto place = Rectangle<int>::leftTopRightBottom (toInt (shown.left), toInt (shown.top), toInt (shown.right),
                                                           toInt (shown.bottom));
    Image image;
    picture.toJuceImage (image);
    g.setOpacity (1.0f);
    g.drawImage (image, place.toFloat());
}
