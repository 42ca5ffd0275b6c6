#pragma once

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/fields/SxLabel.h"

// What the rows of controls are put together from. The row owns what is added to it; bounds are expressions.

template <class Control>
Control* addToRow (Component& row, Control* control, const String& bounds)
{
    row.addAndMakeVisible (control);
    setRelativeBounds (*control, bounds);
    return control;
}

/** A line of text in the caption style that lets clicks through; in the top left corner unless told otherwise. */
SxLabel* addRowCaption (Component& row, const String& name, const String& text,
                        const String& bounds = "0, 0, left + 190, top + 23", Justification = Justification::left);

/** The owner may be null, and may delete the control in the call. */
inline void tellControlChanged (SxControlChangedCallback* owner, Component* control)
{
    if (owner != nullptr)
        owner->controlChanged (control);
}
