#include "framework/widgets/pictures/ActivityIndicator.h"

#include "framework/core/Resources.h"

ActivityIndicator::ActivityIndicator()
    : rotatingPicture (getInterfaceImage ("Activity_Indicator"))
    , stillPicture (getInterfaceImage ("Activity_Indicator_Still"))
{
}

void ActivityIndicator::start()
{
    step = 0;
    startTimer (50);
}

void ActivityIndicator::stop() { stopTimer(); }

void ActivityIndicator::setStyle (int newStyle) { style = (uint8) newStyle; }

void ActivityIndicator::paint (Graphics& g)
{
    g.drawImage (style == 0 ? rotatingPicture : stillPicture, getLocalBounds().toFloat(),
                 RectanglePlacement::stretchToFit);
}

void ActivityIndicator::timerCallback()
{
    if (style != 0)
        return;

    const auto centre = getBounds().toFloat().getCentre();
    setTransform (AffineTransform::rotation ((float) step * MathConstants<float>::pi / 8, centre.x, centre.y));
    step = (step + 1) % 16;
}
