#include "dormant/controls/buttons/SxRightArrowThreeImageButton.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"

SxRightArrowThreeImageButton::SxRightArrowThreeImageButton (const String& name, const String& caption)
    : SxThreeImageButton (name, caption, false)
    , arrowImage (getInterfaceImage ("buttonArrowR"))
    , arrowDownImage (getInterfaceImage ("buttonArrowR-down"))
{
    if (auto* label = getCaptionLabel())
    {
        label->setColour (Label::textColourId, Colour::fromFloatRGBA (0.95f, 0.81f, 0.30f, 1.0f));
        setRelativeBounds (*label, "0, 0, left + parent.width - " + String (arrowImage.getWidth() / 2)
                                       + ", top + parent.height - 2");
    }
}

void SxRightArrowThreeImageButton::paintButton (Graphics& g, bool over, bool down)
{
    SxThreeImageButton::paintButton (g, over, down);

    const auto& arrow = down ? arrowDownImage : arrowImage;
    const auto width = arrow.getWidth() / 2, height = arrow.getHeight() / 2;
    g.setColour (Colours::white.withAlpha (isEnabled() ? 1.0f : 0.5f));
    g.drawImageWithin (arrow, getWidth() - width - 5, (getHeight() - height) / 2, width, height,
                       RectanglePlacement::stretchToFit);
}
