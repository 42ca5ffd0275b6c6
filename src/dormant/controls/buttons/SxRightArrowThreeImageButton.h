#pragma once

#include "framework/widgets/buttons/SxThreeImageButton.h"

/** A text button that leads on to something: a golden caption and an arrow at its right end. */
class SxRightArrowThreeImageButton : public SxThreeImageButton
{
public:
    SxRightArrowThreeImageButton (const String& name, const String& caption);

    void paintButton (Graphics&, bool over, bool down) override;

private:
    const Image arrowImage, arrowDownImage; // drawn at half their size
};
