#pragma once

#include "framework/core/toolkit.h"

/** Every component of that name, from top to bottom. */
inline std::vector<Component*> findAll (Component& parent, const String& name)
{
    std::vector<Component*> found;

    for (auto* child : parent.getChildren())
    {
        if (child->getName() == name)
            found.push_back (child);

        for (auto* inner : findAll (*child, name))
            found.push_back (inner);
    }

    std::stable_sort (found.begin(), found.end(), [] (auto* a, auto* b) { return a->getScreenY() < b->getScreenY(); });
    return found;
}

template <class Type>
Type& find (Component& parent, const String& name)
{
    for (auto* component : findAll (parent, name))
        if (auto* found = dynamic_cast<Type*> (component))
            return *found;

    throw std::runtime_error (name.toStdString());
}
