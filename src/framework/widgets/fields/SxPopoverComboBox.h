#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/fields/SxPopoverComboBoxCallback.h"

class SxImageButton;
class SxScroller;

/** A short list of choices in a call-out box that points at a control.

    It is never added to a panel. Build a new one for each showing: add the items, set the callback, call showPopover.
   The creator owns it.
*/
class SxPopoverComboBox : public SxComponent,
                          public Button::Listener,
                          public SxControlChangedCallback,
                          public KeyListener
{
public:
    /** The list scrolls when it needs more than maxListHeight. */
    SxPopoverComboBox (const String& name, int listWidth, int maxListHeight, bool verticalOnly);
    ~SxPopoverComboBox() override;

    virtual void setItemHeight (int height);
    virtual void addItem (const String& text, float fontHeight, Colour textColour);
    /** A heading: it cannot be chosen, but is as bright as the others. */
    virtual void addUndimmedItem (const String& text, float fontHeight, Colour textColour);
    virtual void addImageItem (const String& text, const Image& picture);
    virtual void showPopover (Component* target);
    /** All rows of that text. */
    virtual void setItemEnabled (const String& text, bool shouldBeEnabled);
    virtual String getItemText (int index);

    SxPopoverComboBoxCallback* callback = nullptr;
    /** Stays, hidden, after it was closed without a choice. Child of the window, which may delete it. */
    SafePointer<SxCallOutBox> callOutBox;

    void buttonClicked (Button*) override;
    void controlChanged (Component* closedBox) override;
    using SxComponent::keyPressed;
    bool keyPressed (const KeyPress&, Component*) override;

private:
    struct Item
    {
        String text;
        std::unique_ptr<SxImageButton> button;
    };

    void closeBox();
    void clearList();
    SxImageButton& addRow (const String& text, float fontHeight, Colour textColour);

    const int listWidth, maxListHeight;
    const bool verticalOnly;
    int itemHeight = 32;
    std::vector<Item> items;
    std::unique_ptr<SxScroller> scroller;
    SxComponent* listComponent = nullptr;            // viewed and owned by the scroller
    Component::SafePointer<Component> focusedBefore; // set once the keyboard was used in the list

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxPopoverComboBox)
};
