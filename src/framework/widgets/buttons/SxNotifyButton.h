#pragma once

#include "framework/widgets/buttons/SxMainMenuButton.h"

/** A top bar button with a small number on it. */
class SxNotifyButton : public SxMainMenuButton
{
public:
    SxNotifyButton (const String& name, const Image& icon, const String& tooltip);
    ~SxNotifyButton() override;

    /** 0 to 9; 0 hides the badge. */
    virtual void setNumber (int);

private:
    int number = 0;
    ImageComponent* badge; /**< child */
    Label* numberLabel;    // child of the badge
};
