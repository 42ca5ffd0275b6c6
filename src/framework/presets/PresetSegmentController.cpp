#include "framework/presets/PresetSegmentController.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/looks/Palette.h"

PresetSegmentController::PresetSegmentController (bool shouldBeCentred)
    : centred (shouldBeCentred)
{
    background.setInterceptsMouseClicks (false, true);
}

void PresetSegmentController::addSegment (const Image& normal, const Image& over, const Image& down,
                                          const String& title)
{
    const String labelName ("SxTiledButtonsLabel");
    Tab tab { std::make_unique<SxImageButton> (String (tabs.size())), new Label (labelName, title), normal, over,
              down };
    tab.button->setTitle (title);
    tab.button->addListener (this);
    tab.label->setComponentID (labelName);
    tab.label->setFont (Font (14.0f));
    tab.label->setJustificationType (Justification::centred);
    tab.label->setInterceptsMouseClicks (false, false);
    tab.button->addAndMakeVisible (tab.label);
    showSelected (tab, false);
    tabs.push_back (std::move (tab));
    defaultTabWidth = tabs.front().normal.getWidth() / 2;
}

void PresetSegmentController::rebuildSegments()
{
    for (auto& tab : tabs)
        tab.width = fitsToText ? jmax (defaultTabWidth, tab.label->getFont().getStringWidth (tab.label->getText()) + 32)
                               : defaultTabWidth;

    const String total (getTotalWidth());
    addAndMakeVisible (background);
    setRelativeBounds (background, (centred ? "(parent.width - " + total + ") / 2" : String ("0")) + ", 0, left + "
                                       + total + ", top + parent.height");

    for (int i = 0; i < (int) tabs.size(); ++i)
    {
        auto& tab = tabs[(size_t) i];
        background.addAndMakeVisible (*tab.button);
        tab.button->setBounds (getSegmentX (i), 0, getSegmentWidth (i), getHeight());
        tab.label->setSize (jmax (getSegmentWidth (i), 190), 23);
        tab.label->setCentreRelative (0.5f, 0.5f);
    }

    setSelectedSegment (0);
}

void PresetSegmentController::showSelected (Tab& tab, bool isSelected)
{
    const auto &normal = isSelected ? tab.down : tab.normal, &over = isSelected ? tab.down : tab.over;
    tab.button->setImages (false, true, false, normal, 1.0f, {}, over, 1.0f, {}, tab.down, 1.0f, {}, 0.5f);
    tab.label->setColour (Label::textColourId, toColour (isSelected ? selectedColour : unselectedColour));
}

void PresetSegmentController::setSelectedSegment (int index)
{
    if (isPositiveAndBelow (selected, (int) tabs.size()))
        showSelected (tabs[(size_t) selected], false);

    selected = isPositiveAndBelow (index, (int) tabs.size()) ? index : -1;

    if (selected >= 0)
        showSelected (tabs[(size_t) selected], true);
}

int PresetSegmentController::getSegmentWidth (int index) const
{
    const bool isKnown = isPositiveAndBelow (index, (int) tabs.size()) && tabs[(size_t) index].width > 0;
    return isKnown ? tabs[(size_t) index].width : defaultTabWidth;
}

int PresetSegmentController::getSegmentX (int index) const
{
    int x = 0;

    for (int i = 0; i < jmin (index, (int) tabs.size()); ++i)
        x += getSegmentWidth (i);

    return x;
}

int PresetSegmentController::getWidestSegment() const
{
    int widest = defaultTabWidth;

    for (int i = 0; i < (int) tabs.size(); ++i)
        widest = jmax (widest, getSegmentWidth (i));

    return widest;
}

void PresetSegmentController::buttonClicked (Button* button)
{
    const int index = button->getName().getIntValue();

    if (! isEnabled() || index == selected)
        return;

    setSelectedSegment (index);

    if (callback != nullptr)
        callback->segmentSelected (index, this, button);
}
