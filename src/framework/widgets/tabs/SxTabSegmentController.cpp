#include "framework/widgets/tabs/SxTabSegmentController.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/tabs/SxMainTabController.h"
#include "framework/widgets/tabs/SxTabSegmentButton.h"
#include "framework/widgets/tabs/SxTabTextAnimationComponent.h"

SxTabSegmentController::SxTabSegmentController() = default;
SxTabSegmentController::~SxTabSegmentController() { SxTabSegmentController::removeAllTabButtons(); }

void SxTabSegmentController::addTabButton (std::unique_ptr<SxTabSegmentButton> button)
{
    if (button == nullptr)
        return;

    button->addListener (this);
    button->setName (String (buttons.size()));
    buttons.push_back (std::move (button));
}

void SxTabSegmentController::removeAllTabButtons()
{
    selectedButton = nullptr;

    if (strip != nullptr)
        strip->removeAllChildren();

    buttons.clear();
    strip = nullptr;
}

void SxTabSegmentController::buildRow()
{
    if (buttons.empty() || strip != nullptr)
        return;

    const auto count = (int) buttons.size();
    const auto width = count * (buttons[0]->selectedImage.getWidth() / 2 + gap);

    strip = std::make_unique<SxComponent>();
    addChildComponent (*strip);
    setRelativeBounds (*strip, (centred ? "(parent.width / 2) - (" + String (width / 2) + ")" : String ("0"))
                                   + ", 0, left + " + String (width) + ", top + parent.height");

    int x = gap / 2;

    for (auto& button : buttons)
    {
        strip->addAndMakeVisible (*button);
        button->setTopLeftPosition (x, (strip->getHeight() - button->getHeight()) / 2);
        x += button->getWidth() + gap;
    }

    strip->setVisible (count > 1);
    selectTab (0, true, false);
}

void SxTabSegmentController::selectTab (int index, bool notify, bool store)
{
    if (! isPositiveAndBelow (index, (int) buttons.size()))
        return;

    if (selectedButton != nullptr)
        selectedButton->showSelected (false);

    selectedButton = buttons[(size_t) index].get();
    selectedButton->showSelected (true);

    if (notify && owner != nullptr)
        owner->selectTab (index, store);

    repaint();
}

void SxTabSegmentController::paint (Graphics& g)
{
    g.fillAll (toColour (backgroundColour));

    if (selectedButton != nullptr && buttons.size() > 1 && strip != nullptr)
    {
        g.setColour (toColour (highlightColour));
        g.fillRect (strip->getX() + selectedButton->getX() - gap / 2, 0, selectedButton->getWidth() + gap,
                    strip->getHeight());
    }
}

void SxTabSegmentController::buttonClicked (Button* button)
{
    const auto index = button->getName().getIntValue();

    if (owner == nullptr || button == selectedButton || ! isPositiveAndBelow (index, (int) buttons.size()))
        return;

    auto* message = new SxTabTextAnimationComponent(); // deletes itself
    message->setText (buttons[(size_t) index]->title);
    message->placeAbove (*button, -5);
    message->fadeIn (300);

    selectTab (index, true, true);
}
