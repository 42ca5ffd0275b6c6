#include "dormant/controls/brushes/SxBrushPreviewBox.h"

#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

SxBrushPreviewBox::SxBrushPreviewBox (int diameterInPixels)
    : brushDiameter (diameterInPixels)
{
    setInterceptsMouseClicks (false, false);

    if (auto* host = AppHost::getInstance(); host != nullptr && host->getMainComponent() != nullptr)
        host->getMainComponent()->addAndMakeVisible (this);
}

Rectangle<float> SxBrushPreviewBox::getCircle (float diameter) const
{
    const auto side = jmax (0.0f, diameter);
    return Rectangle<float> (side, side).withCentre (Point<int> (getWidth() / 2, getHeight() / 2).toFloat());
}

float SxBrushPreviewBox::getDocumentZoom()
{
    auto* host = AppHost::getInstance();
    auto* document = host != nullptr ? host->getDocumentHost() : nullptr;
    return document != nullptr ? document->getZoom() : 1.0f;
}

void SxBrushPreviewBox::paint (Graphics& g)
{
    g.setColour (Colours::white);
    g.fillEllipse (getCircle ((float) brushDiameter * 0.9f - 2.0f));
}
