#include "widgets/RelativeBounds.h"

void setRelativeBounds (Component& component, const String& expressions)
{
    if (component.getComponentID().isEmpty())
        component.setComponentID (component.getName());

    RelativeRectangle (expressions).applyToComponent (component);
}

void setNameAndID (Component& component, const String& name)
{
    component.setName (name);
    component.setComponentID (name);
}
