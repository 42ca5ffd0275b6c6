#include "dormant/controls/SxBrushStrokesPreviewBox.h"

#include "framework/core/Resources.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

void SxBrushStrokesPreviewBox::paint (Graphics& g)
{
    const Graphics::ScopedSaveState saved (g);
    auto* host = AppHost::getInstance();
    auto* document = host != nullptr ? host->getDocumentHost() : nullptr;
    const auto zoom = document != nullptr ? document->getZoom() : 1.0f;

    g.fillAll (Colours::black);

    Path circle;
    circle.addEllipse (getCircle (jmax (0.0f, (float) brushDiameter * zoom * 0.9f - 2.0f)));
    g.reduceClipRegion (circle);

    const auto side = (float) (zoom * (getWidth() * 0.65 + imageSize * 14) * 0.9 - 2);
    g.setOpacity (1.0f);
    g.drawImageWithin (getInterfaceImage ("MultiBrush_Preview"), (int) ((float) (getWidth() / 2) - side / 2),
                       (int) ((float) (getHeight() / 2) - side / 2), (int) side, (int) side,
                       RectanglePlacement::stretchToFit);
}
