#pragma once

#include <memory>
#include <set>
#include <utility>
#include <vector>

/** Deletes what a vector of plain pointers owns. The vector is empty before the first one goes, so that objects which
    take themselves off the list do no harm. What is listed twice goes once. */
template <class Type>
void deleteAll (std::vector<Type*>& owned)
{
    std::set<Type*> gone;

    for (auto* object : std::exchange (owned, {}))
        if (gone.insert (object).second)
            std::unique_ptr<Type> (object).reset();
}
