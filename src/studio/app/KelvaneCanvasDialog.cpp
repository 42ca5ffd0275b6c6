#include "studio/app/KelvaneCanvasDialog.h"

KelvaneCanvasDialog::KelvaneCanvasDialog (const KelvaneDocument& document,
                                          std::function<void (const KelvaneDocument&)> applyToCall,
                                          std::function<void()> closeToCall)
    : SxRoundedComponent ("Kelvane Canvas Size", 4.5f, false, false, true, true)
    , title ("canvasTitle", "Canvas Size")
    , note ("canvasNote", "Artwork scales with the canvas. You can undo this change.")
    , applyCallback (std::move (applyToCall))
    , closeCallback (std::move (closeToCall))
{
    footerHeight = 54;
    setSize (500, 300);

    const auto add = [this] (Component& child, int x, int y, int width, int height)
    {
        addAndMakeVisible (child);
        child.setBounds (x, y, width, height);
    };

    add (title, 54, 46, 392, 36);
    add (sizeEditor, 54, 94, 392, 56);
    add (note, 54, 160, 392, 26);
    add (message, 54, 188, 392, 28);
    add (cancelButton, 242, 225, 96, 28);
    add (applyButton, 350, 225, 96, 28);

    for (auto* label : { &title, &note, &message })
    {
        label->setFont (Font (label == &title ? 23.0f : 12.0f));
        label->setColour (Label::textColourId, Colours::white);
        label->setInterceptsMouseClicks (false, false);
    }

    applyButton.addListener (this);
    cancelButton.addListener (this);
    sizeEditor.setDocument (document);
    sizeEditor.onReturnKey = [this] { apply(); };
    setWantsKeyboardFocus (true);
}

KelvaneCanvasDialog::~KelvaneCanvasDialog()
{
    // Members, which the base would delete.
    removeAllChildren();
}

void KelvaneCanvasDialog::apply()
{
    KelvaneDocument typed;

    if (! sizeEditor.readDocument (typed))
        return message.setText (String::fromUTF8 (u8"Use 1–10,000 mm per side; avoid extremely narrow sizes."),
                                dontSendNotification);

    closeCallback(); // first: sheets can take a while, and tell something
    applyCallback (typed);
}

void KelvaneCanvasDialog::buttonClicked (Button* button)
{
    if (button == &applyButton)
        apply();
    else
        closeCallback();
}

bool KelvaneCanvasDialog::keyPressed (const KeyPress& key)
{
    if (key == KeyPress (KeyPress::escapeKey))
        closeCallback();
    else if (key == KeyPress (KeyPress::returnKey))
        apply();
    else
        return false;

    return true;
}
