#pragma once

#include "framework/core/toolkit.h"

/** Any kind of button, for a mark that deletes what it stands on: the second click of a double click does not count,
    since the next mark may have moved under it. */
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
