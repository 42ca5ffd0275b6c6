#include "framework/widgets/fields/SxPopoverComboBox.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxNoDisableButton.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/SxImageComponent.h"

SxPopoverComboBox::SxPopoverComboBox (const String& name, int width, int maxHeight, bool onlyVertical)
    : SxComponent (name)
    , listWidth (width)
    , maxListHeight (maxHeight)
    , verticalOnly (onlyVertical)
{
}

SxPopoverComboBox::~SxPopoverComboBox()
{
    closeBox();
    clearList();
}

// The rows belong to the items, not to the component that shows them.
void SxPopoverComboBox::clearList()
{
    if (listComponent == nullptr)
        return;

    for (auto& item : items)
        listComponent->removeChildComponent (item.button.get());

    listComponent->deleteAllChildren();
}

void SxPopoverComboBox::setItemHeight (int height) { itemHeight = height; }

SxImageButton& SxPopoverComboBox::addRow (const String& text, float fontHeight, Colour textColour)
{
    const String index ((int) items.size());
    auto button = std::make_unique<SxImageButton> (index);
    button->setTitle (text);
    button->addListener (this);

    auto* caption = new Label ("popovercomboBoxLabel" + index, text);
    caption->setFont (Font (fontHeight));
    caption->setColour (Label::textColourId, textColour);
    caption->setJustificationType (Justification::centred);
    caption->setInterceptsMouseClicks (false, false);
    button->addAndMakeVisible (caption);
    setRelativeBounds (*caption, "0, 0, left + parent.width, top + parent.height");

    items.push_back ({ text, std::move (button) });
    return *items.back().button;
}

void SxPopoverComboBox::addItem (const String& text, float fontHeight, Colour textColour)
{
    // Invisible until the mouse is over the row.
    const auto picture = getInterfaceImage ("ShareTableButton_Down");
    addRow (text, fontHeight, textColour)
        .setImages (false, true, false, picture, 0.0f, {}, picture, 1.0f, {}, picture, 1.0f, {});
}

void SxPopoverComboBox::addUndimmedItem (const String& text, float fontHeight, Colour textColour)
{
    addItem (text, fontHeight, textColour);
    auto& button = *items.back().button;
    button.setEnabled (false);
    button.getChildComponent (0)->setLookAndFeel (SxNoDisableButton::getInstance());
}

void SxPopoverComboBox::addImageItem (const String& text, const Image& picture)
{
    addRow (text, 14.0f, Colour (Palette::text))
        .setImages (false, true, false, picture, 0.9f, {}, picture, 1.0f, {}, picture, 1.0f, {});
}

void SxPopoverComboBox::setItemEnabled (const String& text, bool shouldBeEnabled)
{
    for (auto& item : items)
        if (item.text == text)
            item.button->setEnabled (shouldBeEnabled);
}

String SxPopoverComboBox::getItemText (int index)
{
    return isPositiveAndBelow (index, (int) items.size()) ? items[(size_t) index].text : String();
}

void SxPopoverComboBox::showPopover (Component* target)
{
    closeBox();

    const auto rowHeight = itemHeight + 3;
    const auto contentHeight = rowHeight * (int) items.size();
    const auto scrolls = contentHeight > maxListHeight;

    if (scroller == nullptr)
    {
        scroller = std::make_unique<SxScroller> ("SxPopoverComponentScroller");
        scroller->setInterceptsMouseClicks (true, true);
        scroller->setScrollBarsShown (true, false);
        scroller->setScrollBarThickness (10);
        scroller->dragScrollsHorizontally = false;
        listComponent = new SxComponent ("SxLayoutComponentScrollerInsideComponent");
        scroller->setViewedComponent (listComponent, true);
        listComponent->addMouseListener (scroller.get(), true);
        scroller->addKeyListener (this);
    }

    clearList();

    scroller->setSize (listWidth, jmin (contentHeight, maxListHeight));
    listComponent->setSize (listWidth, contentHeight);

    for (int i = 0; i < (int) items.size(); ++i)
    {
        auto& button = *items[(size_t) i].button;
        listComponent->addAndMakeVisible (button);
        button.setBounds (0, i * rowHeight, listWidth - (scrolls ? 10 : 0), itemHeight);

        auto* separator = new SxImageComponent;
        separator->setImage (getInterfaceImage ("breaker-bar_share"), RectanglePlacement::stretchToFit);
        separator->setInterceptsMouseClicks (false, false);
        listComponent->addAndMakeVisible (separator);
        separator->setBounds (3, button.getBottom() + 1, button.getWidth() - 6, 1);
    }

    auto* parent = SxCallOutBox::findParentFor (*target);
    callOutBox =
        new SxCallOutBox (*scroller, parent->getLocalArea (target, target->getLocalBounds()), parent, verticalOnly);
    callOutBox->closeListener = this;
    callOutBox->addKeyListener (this);
    callOutBox->beginModal();
}

void SxPopoverComboBox::closeBox()
{
    if (callOutBox == nullptr)
        return;

    callOutBox->closeListener = nullptr;
    callOutBox->closed = true;
    callOutBox->endModal();
    callOutBox.deleteAndZero();

    if (focusedBefore != nullptr && focusedBefore->isShowing())
        focusedBefore->grabKeyboardFocus();
}

void SxPopoverComboBox::buttonClicked (Button* button)
{
    const Component::SafePointer<SxPopoverComboBox> self (this);

    if (callback != nullptr)
        callback->popoverItemChosen (this, button->getName().getIntValue());

    if (self != nullptr)
        closeBox();
}

void SxPopoverComboBox::controlChanged (Component*)
{
    if (focusedBefore != nullptr && focusedBefore->isShowing())
        focusedBefore->grabKeyboardFocus();

    if (callback != nullptr)
        callback->popoverClosed (this);
}

// The arrow keys move through the rows; return and space choose, as on every button.
bool SxPopoverComboBox::keyPressed (const KeyPress& key, Component*)
{
    const auto step = key == KeyPress::downKey ? 1 : key == KeyPress::upKey ? -1 : 0;
    const auto count = (int) items.size();

    if (step == 0 || count == 0)
        return false;

    auto focused = -1;

    for (int i = 0; i < count; ++i)
        if (items[(size_t) i].button->hasKeyboardFocus (false))
            focused = i;

    if (focused < 0)
    {
        focusedBefore = Component::getCurrentlyFocusedComponent();
        focused = step > 0 ? -1 : count;
    }

    for (auto i = focused + step; isPositiveAndBelow (i, count); i += step)
    {
        auto& button = *items[(size_t) i].button;

        if (! button.isEnabled())
            continue;

        for (auto& item : items)
            item.button->setState (Button::buttonNormal);

        button.grabKeyboardFocus();
        button.setState (Button::buttonOver); // as under the mouse
        scroller->setViewPosition (
            0, jlimit (button.getBottom() - scroller->getHeight(), button.getY(), scroller->getViewPositionY()));
        break;
    }

    return true;
}
