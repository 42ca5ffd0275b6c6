#include "dormant/controls/SxBrushPreviewBox.h"

#include "framework/widgets/host/AppHost.h"

SxBrushPreviewBox::SxBrushPreviewBox (int diameterInPixels)
    : brushDiameter (diameterInPixels)
{
    setInterceptsMouseClicks (false, false);

    if (auto* host = AppHost::getInstance(); host != nullptr && host->getMainComponent() != nullptr)
        host->getMainComponent()->addAndMakeVisible (this);
}

Rectangle<float> SxBrushPreviewBox::getCircle (float diameter) const
{
    return Rectangle<float> (diameter, diameter).withCentre (Point<int> (getWidth() / 2, getHeight() / 2).toFloat());
}

void SxBrushPreviewBox::paint (Graphics& g)
{
    g.setColour (Colours::white);
    g.fillEllipse (getCircle ((float) brushDiameter * 0.9f - 2.0f));
}
