#include "dormant/controls/colour/SxTransparentColorPicker.h"

#include "dormant/controls/RowParts.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/buttons/DialogButton.h"
#include "framework/widgets/looks/Palette.h"

SxTransparentColorPicker::SxTransparentColorPicker (const String& name, Colour faceColour, Colour edgeColour,
                                                    bool opensPanel)
    : SxColorPicker (name, faceColour, edgeColour, opensPanel)
{
    setShowAlpha (true);
    setColour (toPixel (faceColour));
}

void SxTransparentColorPicker::paintButton (Graphics& g, bool mouseOver, bool mouseDown)
{
    SxColorPicker::paintButton (g, mouseOver, mouseDown);

    // The plain picker leaves the inner line out then.
    if (borderColour == Colours::black)
    {
        g.setColour (Colours::black);
        g.drawRect (getLocalBounds().reduced (1));
    }
}

bool SxTransparentColorPicker::keyPressed (const KeyPress& key)
{
    if (key != KeyPress::escapeKey)
        return SxColorPicker::keyPressed (key);

    if (doneButton != nullptr)
        buttonClicked (doneButton);
    else if (callOutBox != nullptr)
        controlChanged (callOutBox);
    else
        return false;

    return true;
}

void SxTransparentColorPicker::buttonClicked (Button* button)
{
    if (button == this && active && panelMode && doneButton == nullptr)
        openDialog();
    else
        SxColorPicker::buttonClicked (button);
}

void SxTransparentColorPicker::openDialog()
{
    panel = addToRow (*findMainComponent (*this), new SxDialogPanelComponent(),
                      "0, 0, left + parent.width, top + parent.height");
    panel->setTitle ("Select Color");
    panel->buildFrame();

    addToRow (*panel, selector.getComponent(), "5, 30, parent.width - 5, parent.height - 100"); // below the title
    selector->addChangeListener (this);

    doneButton = addDialogButton (*panel, "sxAlertDoneButton", "doneLabel", "OK", true);
    setRelativeBounds (*doneButton, "parent.width * 0.5 - 48, parent.height * 0.9 - 15, left + 97, top + 31");
    doneButton->addListener (this);

    panel->addKeyListener (this);
    panel->setWantsKeyboardFocus (true);
    panel->grabKeyboardFocus();
}
