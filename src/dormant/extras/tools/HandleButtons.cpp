#include "dormant/extras/tools/HandleButtons.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/core/Resources.h"

void HandleButtons::draw (Graphics& g, const String& pictureName, const SxRect& rect)
{
    // The pictures are light signs without a ground, which a bright photograph would swallow.
    const auto area = pixelsOf (rect).toFloat();
    g.setColour (Colour (40, 40, 40).withAlpha (0.8f));
    g.fillRoundedRectangle (area, 5.0f);
    g.setOpacity (1.0f);
    g.drawImage (getInterfaceImage (pictureName), area);
}
