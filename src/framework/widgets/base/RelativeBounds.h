#pragma once

#include "framework/core/toolkit.h"

/** Places a component by four expressions "left, top, right, bottom", such as
    "parent.width - 97, 0, left + 97, top + 31". The text stays in force: it is evaluated again whenever the
    parent or a sibling it names changes. Siblings are found by component ID, so a component without one gets its
    name as ID here. Call component.setPositioner (nullptr) before moving it by numbers. */
void setRelativeBounds (Component& component, const String& expressions);

/** The expressions last given to setRelativeBounds, also when they are no longer in force; empty without any. */
String getRelativeBounds (const Component& component);

/** Names a component and gives it the same text as component ID, under which expressions find it. */
void setNameAndID (Component& component, const String& name);
