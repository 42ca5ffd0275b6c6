#include "framework/widgets/buttons/SxThreeImageButton.h"

#include "framework/core/Resources.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/looks/ThreeSlices.h"

SxThreeImageButton::SxThreeImageButton (const String& name, const String& caption, bool hasAccentLook)
    : Button (name)
    , styled (hasAccentLook)
    , captionText (caption)
{
    loadPictures();
    captionLabel = addButtonCaption (*this, caption);
}

SxThreeImageButton::~SxThreeImageButton() { deleteAllChildren(); }

Label* SxThreeImageButton::getCaptionLabel() { return captionLabel; }

void SxThreeImageButton::loadPictures()
{
    const auto load = [] (const String& ending) -> Look
    {
        return { getInterfaceImage ("Button_Cyan_Left" + ending), getInterfaceImage ("Button_Cyan_Center" + ending),
                 getInterfaceImage ("Button_Cyan_Right" + ending) };
    };

    activeLook = load ("_Active");
    normalLook = styled && isEnabled() ? activeLook : load ({});
    repaint();
}

void SxThreeImageButton::enablementChanged()
{
    loadPictures();
    Button::enablementChanged();
}

void SxThreeImageButton::paintButton (Graphics& g, bool over, bool down)
{
    const auto& look = down ? activeLook : normalLook;
    const auto opacity = ! isEnabled() ? 0.45f : over && ! down ? 1.0f : 0.9f;

    if (look.left.isNull() || look.centre.isNull() || look.right.isNull())
    {
        g.setColour (Colour (down || (styled && isEnabled()) ? Palette::accent : Palette::raised).withAlpha (opacity));
        g.fillRoundedRectangle (getLocalBounds().toFloat(), 6.0f);
    }
    else
    {
        g.setOpacity (opacity);
        drawThreeSlices (g, look.left, look.centre, look.right, getLocalBounds());
    }
}
