#pragma once

#include <memory>
#include <utility>
#include <vector>

/** Deletes what a vector of plain pointers owns. The vector is empty before the first one goes, so that objects which
    take themselves off the list do no harm. */
template <class Type>
void deleteAll (std::vector<Type*>& owned)
{
    for (auto* object : std::exchange (owned, {}))
        std::unique_ptr<Type> (object).reset();
}
