#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/dialogs/SxDialogPanelComponent.h"
#include "framework/widgets/dialogs/SxNamingDialogCallback.h"

class SxRoundRectangleButton;

/** Asks for a short name: slides down from the top edge of the main window and back up after Ok or Cancel. Create one
    with new; it deletes itself, after the owner was told the confirmed name. */
class SxNamingDialog : public SxDialogPanelComponent, public Button::Listener, public ChangeListener
{
public:
    /** Appears in the main component unless another one is given. */
    SxNamingDialog (const String& name, SxNamingDialogCallback* owner, const String& prompt,
                    Component* hostComponent = nullptr);
    ~SxNamingDialog() override;

    bool keyPressed (const KeyPress&) override;
    void buttonClicked (Button*) override;
    void changeListenerCallback (ChangeBroadcaster*) override;

private:
    void passNameToOwner (const String& name);

    SxNamingDialogCallback* owner; /**< not owned */
    EaseComponentAnimator animator;
    TextEditor* nameBox;                               /**< child */
    SxRoundRectangleButton *doneButton, *cancelButton; /**< children */
    Button* pressedButton = nullptr;                   /**< the one that closed the dialog */
};
