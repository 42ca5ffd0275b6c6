#include "dormant/extras/panels/SxDrawCanvasDialogComponent.h"

#include "dormant/controls/RowParts.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/panels/SxInputCloseComponent.h"
#include "framework/widgets/panels/SxRoundedComponent.h"

constexpr auto applyName = "SxDrawCanvasDialogComponentApplyButton",
               cancelName = "SxDrawCanvasDialogComponentCancelButton",
               clearName = "SxDrawCanvasDialogComponentClearButton";

SxDrawCanvasDialogComponent::SxDrawCanvasDialogComponent (const String& name, SxDrawOnCanvasComponentCallback* toTell)
    : SxComponent (name)
    , owner (toTell)
{
}

SxDrawCanvasDialogComponent::~SxDrawCanvasDialogComponent() { closeNow(); }

void SxDrawCanvasDialogComponent::closeNow()
{
    if (overlay != nullptr)
        overlay->mouseUpAttemptWhenModal();
}

void SxDrawCanvasDialogComponent::setBrushDiameter (float diameter)
{
    if (pad != nullptr)
        pad->setBrushDiameter (diameter);
}

void SxDrawCanvasDialogComponent::showDialog (PadStrokes strokes, SxImageAlphaByte* mask, const String& title)
{
    auto* host = AppHost::getInstance();
    auto* main = host != nullptr ? host->getMainComponent() : nullptr;

    if (main == nullptr)
        return;

    closeNow();

    // In the middle of the document's area, but within the window where that is too small.
    overlay = addToRow (*main, new SxInputCloseComponent ("sxDrawCanvasDialogComponent"),
                        "max (0, ((effectControlComponent.left) / 2) - (800 / 2)), "
                        "max (0, ((presetControlComponent.top) / 2) - (396 / 2)), left + 800, top + 396");

    auto* box = new SxRoundedComponent ("sxDrawCanvasDialogComponentBoxRounded", 4.5f, true, false, true, false);
    addToRow (*overlay, box, "0, 0, left + parent.width, top + parent.height");
    addCaption (*box, "editorLabel", title, "50, 30, parent.width - 50, top + 25")->setFont (Font (16.0f));

    pad = addToRow (*box, new SxDrawOnCanvasComponent ("signatureDrawnComponent", this),
                    "50, 70, parent.width - 50, top + 250");
    pad->setStrokes (std::move (strokes));
    pad->setMask (mask);

    applyButton = addButton (*box, applyName, "Apply", 550);
    cancelButton = addButton (*box, cancelName, "Cancel", 458);
    clearButton = addButton (*box, clearName, "Clear", 258);
}

SxThreeImageButton* SxDrawCanvasDialogComponent::addButton (Component& box, const String& name, const String& caption,
                                                            int x)
{
    auto* button = new SxThreeImageButton (name, caption, name == applyName);
    button->setTooltip ("Updates the text on-document.");
    button->setBounds (x, 330, 72, 26);
    button->addListener (this);
    box.addAndMakeVisible (button);
    return button;
}

void SxDrawCanvasDialogComponent::controlChanged (Component* control)
{
    const auto name = control->getName();

    if (pad != nullptr && name == clearName)
        pad->clearDrawing();

    if (pad == nullptr || (name != applyName && name != cancelName))
        return;

    const auto strokes = pad->getStrokes();
    pad->setMask (nullptr);
    pad = nullptr;

    // Not from inside the click of one of its buttons.
    overlay->setVisible (false);
    MessageManager::callAsync (
        [closing = overlay]
        {
            if (closing != nullptr)
                closing.getComponent()->mouseUpAttemptWhenModal();
        });

    if (name == applyName && owner != nullptr)
        owner->strokesChanged (this, strokes);
}
