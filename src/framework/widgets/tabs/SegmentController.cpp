#include "framework/widgets/tabs/SegmentController.h"

#include "framework/core/Resources.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/looks/ThreeSlices.h"

namespace
{
/** The pictures of a button: "seg_L_left-active", "seg_center", "seg_small_C_right_active" and so on. */
Image segmentImage (bool small, const String& part, bool chosen)
{
    auto separator = part.startsWith ("L_") ? "-" : "_";
    return getInterfaceImage ((small ? "seg_small_" : "seg_") + part + (chosen ? separator + String ("active") : ""));
}
}

SegmentButton::SegmentButton (const String& text, float fontHeight, Place placeToUse)
    : Button (text)
    , label (text + "label", text)
    , place (placeToUse)
{
    label.setFont (Font (fontHeight));
    label.setColour (Label::textColourId, Colour (Palette::text));
    label.setJustificationType (Justification::centred);
    label.setBorderSize (BorderSize<int> (0, 2, 0, 2));
    label.setInterceptsMouseClicks (false, false);
    addAndMakeVisible (label);
}

void SegmentButton::resized() { label.setBounds (getLocalBounds()); }

void SegmentButton::paintButton (Graphics& g, bool mouseOver, bool mouseDown)
{
    auto area = getLocalBounds();
    auto chosen = getToggleState();
    auto small = getHeight() < 25;
    auto isFirst = place == Place::left || place == Place::only;
    auto isLast = place == Place::right || place == Place::only;

    auto left = segmentImage (small, isFirst ? "L_left" : isLast ? "R_left" : "C_left", chosen);
    auto centre = segmentImage (small, "center", chosen);
    auto right = segmentImage (small, isLast ? "R_right" : isFirst ? "L_right" : "C_right", chosen);

    Path outline;
    outline.addRoundedRectangle (0.0f, 0.0f, (float) getWidth(), (float) getHeight(), 5.0f, 5.0f, isFirst, isLast,
                                 isFirst, isLast);

    g.setOpacity (isEnabled() ? 1.0f : 0.4f);

    if (left.isValid() && centre.isValid() && right.isValid())
    {
        drawThreeSlices (g, left, centre, right, area);
    }
    else
    {
        g.setColour (chosen ? Colour (0, 125, 139) : Colour::greyLevel (69.0f / 255.0f));
        g.fillPath (outline);
    }

    if (! isFirst)
    {
        g.setColour (Colours::black.withAlpha (0.2f));
        g.fillRect (0, 0, 1, getHeight());
    }

    if (isEnabled() && (mouseDown || mouseOver))
    {
        g.setColour (mouseDown ? Colours::black.withAlpha (0.15f) : Colours::white.withAlpha (0.08f));
        g.fillPath (outline);
    }
}

SegmentController::SegmentController (int fullWidthToUse)
    : fullWidth (fullWidthToUse != 0)
{
}

SegmentController::~SegmentController() { deleteButtons(); }

void SegmentController::addSegments (const String& label, int count)
{
    for (int i = 0; i < count; ++i)
        labels.add (label.isEmpty() ? String (labels.size() + 1) : label);
}

void SegmentController::addSegmentTooltip (const String& tooltip) { tooltips.add (tooltip); }

void SegmentController::deleteButtons()
{
    for (auto* button : std::exchange (buttons, {}))
        delete button;
}

void SegmentController::clearSegments()
{
    deleteButtons();
    labels.clear();
    tooltips.clear();
    selectedIndex = -1;
}

Rectangle<int> SegmentController::segmentBounds (int index, int rowWidth) const
{
    auto width = jmax (0, fullWidth ? rowWidth : rowWidth - 10);
    auto count = jmax (1, labels.size());
    auto each = width / count;
    return { index * each, 0, index == count - 1 ? width - index * each : each, getHeight() };
}

void SegmentController::rebuildButtons()
{
    deleteButtons();

    if (selectedIndex >= labels.size())
        selectedIndex = -1;

    for (int i = 0; i < labels.size(); ++i)
    {
        using Place = SegmentButton::Place;
        auto place = labels.size() == 1 ? Place::only
                     : i == 0           ? Place::left
                                        : (i == labels.size() - 1 ? Place::right : Place::middle);

        auto* button = new SegmentButton (labels[i], (float) fontHeight, place);
        button->setTooltip (tooltips[i]);
        button->setBounds (segmentBounds (i, getWidth()));
        button->setToggleState (i == selectedIndex, dontSendNotification);
        button->addListener (this);
        addAndMakeVisible (button, i); // behind whatever the owner laid over the row
        buttons.push_back (button);
    }

    laidOutWidth = getWidth();
}

// Buttons that the owner did not place itself follow the row's size.
void SegmentController::resized()
{
    for (size_t i = 0; i < buttons.size(); ++i)
    {
        auto old = segmentBounds ((int) i, laidOutWidth);

        if (buttons[i]->getX() == old.getX() && buttons[i]->getWidth() == old.getWidth())
            buttons[i]->setBounds (segmentBounds ((int) i, getWidth()));
    }

    laidOutWidth = getWidth();
}

void SegmentController::setSelectedSegment (int index)
{
    if (buttons.empty())
        return;

    selectedIndex = jlimit (0, (int) buttons.size() - 1, index);

    for (size_t i = 0; i < buttons.size(); ++i)
        buttons[i]->setToggleState ((int) i == selectedIndex, dontSendNotification);
}

void SegmentController::clearSelection()
{
    selectedIndex = -1;

    for (auto* button : buttons)
        button->setToggleState (false, dontSendNotification);
}

void SegmentController::choose (int index)
{
    if (index == selectedIndex)
        return;

    setSelectedSegment (index);

    if (callback != nullptr)
        callback->segmentSelected (selectedIndex, this);
}

void SegmentController::buttonClicked (Button* button)
{
    // By place: owners rename the buttons.
    auto found = std::find (buttons.begin(), buttons.end(), button);

    if (found != buttons.end())
        choose ((int) (found - buttons.begin()));
}

bool SegmentController::keyPressed (const KeyPress& key)
{
    auto step = key == KeyPress::rightKey ? 1 : key == KeyPress::leftKey ? -1 : 0;
    auto index = selectedIndex + step;

    if (step == 0 || ! isPositiveAndBelow (index, (int) buttons.size()))
        return false;

    buttons[(size_t) index]->grabKeyboardFocus();
    choose (index);
    return true;
}
