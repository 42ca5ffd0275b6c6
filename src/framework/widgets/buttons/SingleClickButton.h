#pragma once

#include "framework/core/toolkit.h"

/** Any kind of button, for what deletes: the second click of a double click does not count, since it would take the
   next thing, which has moved up or was selected meanwhile. */
template <typename ButtonType>
class SingleClickButton : public ButtonType
{
public:
    using ButtonType::ButtonType;

    void mouseUp (const MouseEvent& event) override
    {
        if (event.getNumberOfClicks() > 1)
            this->setState (Button::buttonNormal);

        ButtonType::mouseUp (event);
    }
};
