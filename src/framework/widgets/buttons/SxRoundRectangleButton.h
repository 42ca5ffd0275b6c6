#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxUpdateComponent.h"

/** A text button in a rounded rectangle of four given colours. */
class SxRoundRectangleButton : public Button, public SxUpdateComponent
{
public:
    SxRoundRectangleButton (const String& name, const String& caption, const String& tooltip, int cornerSize,
                            SxRgbaPixel outlineNormal, SxRgbaPixel outlinePressed, SxRgbaPixel fillNormal,
                            SxRgbaPixel fillPressed);
    ~SxRoundRectangleButton() override;

    void paintButton (Graphics&, bool over, bool down) override;

    /** null without a caption */
    Label* getCaptionLabel() const { return captionLabel; }

    SxRgbaPixel fillNormal, fillPressed;

private:
    Label* captionLabel = nullptr; /**< child; none without a caption */
    String captionText;
    int cornerSize;
    SxRgbaPixel outlineNormal, outlinePressed;
};
