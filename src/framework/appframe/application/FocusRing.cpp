#include "framework/appframe/application/FocusRing.h"

#include "framework/widgets/looks/Palette.h"

FocusRing::FocusRing (Component& control)
    : Component ("focusRing")
    , ComponentMovementWatcher (&control)
{
    setInterceptsMouseClicks (false, false);
    control.getTopLevelComponent()->addChildComponent (this);
    follow();
}

void FocusRing::follow()
{
    auto* control = getComponent();
    auto* window = getParentComponent();
    setVisible (control != nullptr && window != nullptr && control->isShowing());

    if (! isVisible())
        return;

    auto area = window->getLocalBounds();

    for (auto* part = control; part != nullptr; part = part->getParentComponent())
        area = area.getIntersection (window->getLocalArea (part, part->getLocalBounds()));

    setBounds (area);
}

void FocusRing::paint (Graphics& g)
{
    constexpr float corner = 4.0f, thickness = 1.5f;
    const auto area = getLocalBounds().toFloat().reduced (thickness / 2);

    // The dark line is what shows on the light tab bars.
    g.setColour (Colour (Palette::well).withAlpha (0.7f));
    g.drawRoundedRectangle (area.reduced (1.0f), corner - 1, thickness);
    g.setColour (Colour (Palette::focus));
    g.drawRoundedRectangle (area, corner, thickness);
}
