#include "framework/widgets/dialogs/SxNamingDialog.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/looks/Palette.h"

SxNamingDialog::SxNamingDialog (const String& name, SxNamingDialogCallback* callback, const String& prompt,
                                Component* hostComponent)
    : owner (callback)
{
    auto* host = AppHost::getInstance();
    setName (name);

    if (hostComponent == nullptr && host != nullptr)
        hostComponent = host->getMainComponent();

    if (hostComponent != nullptr)
        hostComponent->addAndMakeVisible (this);

    setRelativeBounds (*this, "(parent.width / 2) - (width / 2), -151, left+400, top+150");
    buildFrame();
    extendWell();

    addCaption (*this, "savePresetLabel", prompt,
                "parent.width * 0.5 - 95, parent.height * 0.3 - 12, left+190, top+23");

    nameBox = new TextEditor ("presetNameBox");
    addAndMakeVisible (nameBox);
    setRelativeBounds (*nameBox, "parent.width / 2 - (width / 2), 60, left+220, top+25");
    nameBox->setPopupMenuEnabled (false);
    nameBox->setInputRestrictions (30, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_- ");
    nameBox->setFont (Font (14.0f));
    nameBox->setIndents (6, 4);

    const auto addButton =
        [this] (const String& buttonName, const String& caption, int x, uint32 outline, uint32 fill, uint32 fillDown)
    {
        auto* button = new SxRoundRectangleButton (buttonName, caption, {}, 3, toPixel (outline), toPixel (outline),
                                                   toPixel (fill), toPixel (fillDown));
        addAndMakeVisible (button);
        button->setBounds (x, nameBox->getBottom() + 12, 71, 22);
        button->addListener (this);
        return button;
    };

    doneButton =
        addButton ("savePresetDoneButton", "Ok", getWidth() / 2 + 5, Palette::accent, 0xFF51C4D4, Palette::accentDark);
    cancelButton =
        addButton ("cancelPresetDoneButton", "Cancel", getWidth() / 2 - 76, 0xFF4B4B4B, Palette::accent, 0xFF3B3B3B);

    // the text box keeps these two keys for itself
    nameBox->onReturnKey = [this] { doneButton->triggerClick(); };
    nameBox->onEscapeKey = [this] { cancelButton->triggerClick(); };

    animator.animateComponent (this, getBounds().translated (0, getHeight() - 24), 1.0f, 450, false, 1.0, 1.0,
                               easeEnter);

    if (host != nullptr)
        host->beginModalPanel (this, 1);

    nameBox->grabKeyboardFocus();
}

SxNamingDialog::~SxNamingDialog() { deleteAllChildren(); }

bool SxNamingDialog::keyPressed (const KeyPress& key)
{
    if (key != KeyPress::escapeKey && key != KeyPress::returnKey)
        return false;

    (key == KeyPress::escapeKey ? cancelButton : doneButton)->triggerClick();
    return true;
}

void SxNamingDialog::buttonClicked (Button* button)
{
    if (pressedButton != nullptr)
        return;

    pressedButton = button;
    animator.animateComponent (this, getBounds().translated (0, -getHeight() - 47), 1.0f, 400, false, 1.0, 1.0,
                               easeLeave);
    unfocusAllComponents();
    animator.addChangeListener (this);

    if (auto* host = AppHost::getInstance())
        host->endModalPanel (this);
}

void SxNamingDialog::changeListenerCallback (ChangeBroadcaster*)
{
    if (animator.isAnimating (this))
        return;

    if (pressedButton != doneButton)
    {
        delete this;
        return;
    }

    // the owner hears of it after the animator's message has returned
    setVisible (false);
    MessageManager::callAsync (
        [self = SafePointer<SxNamingDialog> (this), name = nameBox->getText()]
        {
            if (self != nullptr)
                self->passNameToOwner (name);
        });
}

void SxNamingDialog::passNameToOwner (const String& name)
{
    const SafePointer<SxNamingDialog> self (this);

    if (auto* host = AppHost::getInstance())
        if (auto* document = host->getDocumentHost())
            document->getViewComponent().grabKeyboardFocus();

    if (owner != nullptr)
        owner->nameEntered (name, this);

    delete self.getComponent();
}
