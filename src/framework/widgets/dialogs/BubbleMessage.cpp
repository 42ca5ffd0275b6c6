#include "framework/widgets/dialogs/BubbleMessage.h"

#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/looks/Palette.h"

void showBubbleMessage (Component* target, AttributedString text, Point<float> offset, int milliseconds)
{
    auto* host = AppHost::getInstance();
    auto* parent = host != nullptr ? host->getMainComponent() : nullptr;

    if (target == nullptr || parent == nullptr)
        return;

    auto* bubble = new BubbleMessageComponent (150);
    parent->addChildComponent (bubble);
    text.setColour (Colours::white);

    const auto area = parent->getLocalArea (target, target->getLocalBounds());
    bubble->showAt (area + Point<int> ((int) offset.x, (int) offset.y), text, milliseconds, true, true);
}
