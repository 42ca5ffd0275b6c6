#include "framework/services/SxGlobalRandomizeHintGlow.h"

#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/looks/Palette.h"

namespace
{
constexpr int tickMs = 50, numTicks = 240, pulseTicks = 50, fadeInTicks = 20, fadeOutTicks = 40;
const Colour captionColour (250, 250, 250), captionGlow (255, 20, 20);

float getIntensity (int tick)
{
    const auto pulse = 1.0f - std::abs ((float) (tick % pulseTicks) / (pulseTicks / 2) - 1.0f);
    return pulse * jmin (1.0f, (float) tick / fadeInTicks, (float) (numTicks - tick) / fadeOutTicks);
}
} // namespace

SxGlobalRandomizeHintGlow::SxGlobalRandomizeHintGlow()
    : Component ("globalRandomizeHintGlow")
{
    setInterceptsMouseClicks (false, false);
}

SxGlobalRandomizeHintGlow::~SxGlobalRandomizeHintGlow() { stop(); }

void SxGlobalRandomizeHintGlow::start (Component* button)
{
    stop();
    tick = 0;
    target = dynamic_cast<SxRoundRectangleButton*> (button);

    if (target != nullptr)
    {
        savedFill = target->fillNormal;
        savedFill2 = target->fillPressed;
    }

    setVisible (true);
    startTimer (tickMs);
}

void SxGlobalRandomizeHintGlow::stop()
{
    showIntensity (0);
    target = nullptr;
}

void SxGlobalRandomizeHintGlow::timerCallback()
{
    if (++tick < numTicks)
        return showIntensity (getIntensity (tick));

    stopTimer();
    stop();
    setVisible (false);
}

void SxGlobalRandomizeHintGlow::showIntensity (float intensity)
{
    auto* caption = target != nullptr ? target->getCaptionLabel() : nullptr;

    if (caption == nullptr)
        return;

    const auto* glow = target->getProperties().getVarPointer ("randomizeHintFillColour");
    target->fillNormal = savedFill;
    target->fillPressed = savedFill2;

    if (glow != nullptr && intensity > 0)
        for (auto* fill : { &target->fillNormal, &target->fillPressed })
            fill->blendToward (toPixel ((uint32) (int64) *glow), intensity);

    caption->setColour (Label::textColourId,
                        captionColour.interpolatedWith (glow != nullptr ? Colours::black : captionGlow, intensity));
    target->repaint();
}
