#pragma once

#include "framework/core/toolkit.h"

/** Any kind of button, for what adds or deletes. The second click of a double click does not count: it would add the
   same once more, delete the next thing, which has moved up meanwhile, or belong to a dialog that the first one has
   closed. */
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
