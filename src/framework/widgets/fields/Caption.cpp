#include "framework/widgets/fields/Caption.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/looks/Palette.h"

Label* addCaption (Component& parent, const String& name, const String& text, const String& bounds,
                   Justification justification)
{
    auto* label = new Label (name, text);
    label->setFont (Font (12.0f));
    label->setColour (Label::textColourId, Colour (Palette::text));
    label->setJustificationType (justification);
    label->setInterceptsMouseClicks (false, false);
    parent.addAndMakeVisible (label);
    setRelativeBounds (*label, bounds);
    return label;
}

Label* addButtonCaption (Component& button, const String& text)
{
    if (text.isEmpty())
        return nullptr;

    return addCaption (button, button.getName() + "label", text, "0, 0, left + parent.width, top + parent.height");
}
