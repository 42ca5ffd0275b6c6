#pragma once

#include "dormant/controls/RowParts.h"
#include "dormant/controls/sliders/SliderRow.h"

/** A slider with buttons, whose clicks reach the owner with the button. */
class ButtonSliderRow : public SliderRow, public Button::Listener
{
public:
    void buttonClicked (Button* button) override { tellControlChanged (controlOwner, button); }

    SxControlChangedCallback* controlOwner = nullptr;

protected:
    using SliderRow::SliderRow;

    template <class ButtonType>
    ButtonType* addButton (ButtonType* button, const String& bounds)
    {
        button->addListener (this);
        return addToRow (*this, button, bounds);
    }
};
