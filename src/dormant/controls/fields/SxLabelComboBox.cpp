#include "dormant/controls/fields/SxLabelComboBox.h"

#include "dormant/controls/RowParts.h"
#include "framework/widgets/looks/Palette.h"

SxLabelComboBox::SxLabelComboBox (const String& name, const String& caption, ComboBox::Listener* listener,
                                  int maximumMenuHeight)
    : SxComponent (name)
    , owner (listener)
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 20");
    const auto captionWidth =
        addRowCaption (*this, "SxLabelSliderLabel", caption, "0, 1, left + 190, top + 23")->getRequiredWidth();

    comboBox = addToRow (*this, new SxComboBox (name, maximumMenuHeight, false),
                         String (captionWidth) + " + 5, 0, parent.width, top + parent.height");
    comboBox->setColour (PopupMenu::backgroundColourId, Colour (Palette::panel));
    comboBox->addListener (this);
}

void SxLabelComboBox::comboBoxChanged (ComboBox* changed)
{
    if (owner != nullptr)
        owner->comboBoxChanged (changed);
}
