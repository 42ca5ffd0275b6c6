#pragma once

#include "core/toolkit.h"
#include "core/SxRgbaPixel.h"
#include "widgets/FocusRing.h"
#include "widgets/SxUpdateComponent.h"

/** A text button in a rounded rectangle of four given colours. */
class SxRoundRectangleButton : public Button, public SxUpdateComponent
{
public:
    SxRoundRectangleButton (const String& name, const String& caption, const String& tooltip, int cornerSize,
                            SxRgbaPixel outlineNormal, SxRgbaPixel outlinePressed, SxRgbaPixel fillNormal,
                            SxRgbaPixel fillPressed);
    ~SxRoundRectangleButton() override;

    void paintButton (Graphics&, bool over, bool down) override;
    void focusGained (FocusChangeType) override;

private:
    Label* captionLabel = nullptr; /**< child; none without a caption */
    String captionText;
    int cornerSize;
    SxRgbaPixel outlineNormal, outlinePressed, fillNormal, fillPressed;
    FocusRing focusRing;
};
