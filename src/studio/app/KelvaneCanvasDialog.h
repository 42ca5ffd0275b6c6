#pragma once

#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/panels/SxRoundedComponent.h"
#include "studio/app/KelvaneSizeEditor.h"

/** Asks for a new size of the open project's canvas. */
class KelvaneCanvasDialog : public SxRoundedComponent, private Button::Listener
{
public:
    KelvaneCanvasDialog (const KelvaneDocument&, std::function<void (const KelvaneDocument&)> apply,
                         std::function<void()> close);
    ~KelvaneCanvasDialog() override;

    bool keyPressed (const KeyPress&) override;

    KelvaneSizeEditor sizeEditor;

private:
    void buttonClicked (Button*) override;
    void apply();

    Label title, note, message;
    SxThreeImageButton applyButton { "canvasApply", "Apply", true };
    SxThreeImageButton cancelButton { "canvasCancel", "Cancel", false };
    const std::function<void (const KelvaneDocument&)> applyCallback;
    const std::function<void()> closeCallback;
};
