#include "dormant/controls/brushes/SxBrushStrokesPreviewBox.h"

#include "framework/core/Resources.h"

void SxBrushStrokesPreviewBox::paint (Graphics& g)
{
    const Graphics::ScopedSaveState saved (g);
    const auto zoom = getDocumentZoom();

    g.fillAll (Colours::black);

    Path circle;
    circle.addEllipse (getCircle ((float) brushDiameter * zoom * 0.9f - 2.0f));
    g.reduceClipRegion (circle);

    const auto side = (float) (zoom * (getWidth() * 0.65 + imageSize * 14) * 0.9 - 2);
    g.setOpacity (1.0f);
    g.drawImageWithin (getInterfaceImage ("MultiBrush_Preview"), (int) ((float) (getWidth() / 2) - side / 2),
                       (int) ((float) (getHeight() / 2) - side / 2), (int) side, (int) side,
                       RectanglePlacement::stretchToFit);
}
