#pragma once

#include "framework/presets/HoverPreview.h"
#include "framework/widgets/buttons/SingleClickButton.h"
#include "framework/widgets/buttons/SxImageButton.h"

/** An item of a picture list that shows its picture enlarged in a call-out box while the mouse rests on it. */
class ImageListButton : public SingleClickButton<SxImageButton>
{
public:
    using SingleClickButton::SingleClickButton;

    void mouseEnter (const MouseEvent&) override;
    void mouseExit (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;

private:
    HoverPreview preview;
};
