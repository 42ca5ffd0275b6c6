#pragma once

#include "framework/widgets/base/SxComponent.h"

class ActivityIndicator;

/** The box with a spinner and a line of text that the main component shows while it is busy. */
class SxActivityContainer : public SxComponent
{
public:
    SxActivityContainer();
    ~SxActivityContainer() override;

    void setText (const String&);
    void startSpinner();
    void stopSpinner();
    void setSpinnerStyle (int style);
    void hideSpinner();
    void showSpinner();

private:
    Label* titleLabel;          // child
    ActivityIndicator* spinner; /**< child */
};
