#pragma once

#include "framework/core/toolkit.h"

/** A line of text that knows how wide it has to be. */
class SxLabel : public Label
{
public:
    SxLabel (const String& name, const String& text);

    /** Width of the whole text on one line, with the label's border. */
    virtual int getRequiredWidth();
};
