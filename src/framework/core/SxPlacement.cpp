#include "framework/core/SxPlacement.h"

#include "framework/core/Numbers.h"
#include "framework/core/SxPropertySet.h"

namespace
{
const SxPoint referenceCanvas { 1000.0f, 1000.0f };
}

SxPlacement::SxPlacement (const SxPoint& centre, const SxPoint& scaleToUse, double orientationToUse)
    : SxTransform (centre, orientationToUse, scaleToUse)
{
    SxTransform::updateCorners();
}

void SxPlacement::updateCorners() { SxTransform::updateCorners(); }

void SxPlacement::rescale (SxPoint newSize, SxPoint oldSize, int mode)
{
    SxTransform::rescale (newSize, oldSize, mode);
}

void SxPlacement::remap (SxTransform newFrame, SxTransform oldFrame)
{
    scale.x *= newFrame.scale.x / oldFrame.scale.x;
    scale.y *= newFrame.scale.y / oldFrame.scale.y;
    oldFrame.mapToLocal (center);
    newFrame.mapFromLocal (center);
    orientation += newFrame.orientation - oldFrame.orientation;
    updateCorners();
}

void SxPlacement::save (SxPropertySet& parent, String key, SxPoint canvasSize, int mode) const
{
    SxTransform saved (center, orientation, scale);

    if (mode == 1)
        saved.rescale (referenceCanvas, canvasSize, 1);

    SxPropertySet set;
    set.setFloatValue ("origImageSize.x", canvasSize.x);
    set.setFloatValue ("origImageSize.y", canvasSize.y);
    set.setFloatValue ("transform.center.x", saved.center.x);
    set.setFloatValue ("transform.center.y", saved.center.y);
    set.setFloatValue ("transform.scale.x", saved.scale.x);
    set.setFloatValue ("transform.scale.y", saved.scale.y);
    set.setFloatValue ("transform.orientation", (float) saved.orientation);
    set.setIntValue ("isSelected", isSelected ? 1 : 0);
    parent.setPropertySetValue (key, set);
}

void SxPlacement::load (const SxPropertySet& parent, String key, SxPoint canvasSize, int mode)
{
    const auto set = parent.getPropertySetValue (key);
    const auto number = [&] (const char* name) { return finiteFloat (set.getDoubleValue (name), 0); };
    const auto point = [&] (const String& name)
    { return SxPoint (number ((name + ".x").toRawUTF8()), number ((name + ".y").toRawUTF8())); };

    center = point ("transform.center");
    scale = point ("transform.scale");
    orientation = number ("transform.orientation");
    isSelected = set.getIntValue ("isSelected") != 0;
    const auto savedCanvas = point ("origImageSize");

    if (mode == 1 || savedCanvas.x == 0 || savedCanvas.y == 0)
    {
        SxTransform::rescale (canvasSize, referenceCanvas, mode);
    }
    else
    {
        scale.scaleForFit (canvasSize, savedCanvas, 3);
        center.scaleForFit (canvasSize, savedCanvas, 4);
    }

    updateCorners();
}
