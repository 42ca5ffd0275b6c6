#pragma once

#include "framework/core/SharedHelpers.h"

// From the toolkit's shared generator: its seed repeats a run.

/** From 0 to count - 1; 0 when there is nothing to choose from. */
inline int randomIndex (int count)
{
    return count > 0 ? jlimit (0, count - 1, (int) (randomUnitFloat() * (float) count)) : 0;
}

inline bool happensWith (float probability) { return randomUnitFloat() < probability; }

/** The list is not empty. */
template <class Item>
Item randomItem (const std::vector<Item>& items)
{
    return items[(size_t) randomIndex ((int) items.size())];
}
