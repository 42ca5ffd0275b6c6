#include "framework/widgets/base/RelativeBounds.h"

static const Identifier expressionsProperty ("relativeBounds");

void setRelativeBounds (Component& component, const String& expressions)
{
    if (component.getComponentID().isEmpty())
        component.setComponentID (component.getName());

    component.getProperties().set (expressionsProperty, expressions);
    RelativeRectangle (expressions).applyToComponent (component);
}

String getRelativeBounds (const Component& component)
{
    return component.getProperties()[expressionsProperty].toString();
}

void setNameAndID (Component& component, const String& name)
{
    component.setName (name);
    component.setComponentID (name);
}
