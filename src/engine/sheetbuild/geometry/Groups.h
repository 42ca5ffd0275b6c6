#pragma once

#include <cstddef>
#include <numeric>
#include <vector>

/** Keeps track of which of some numbered things hang together. */
class Groups
{
public:
    explicit Groups (size_t count)
        : parents (count)
    {
        std::iota (parents.begin(), parents.end(), (size_t) 0);
    }

    /** The same number for all members of a group. */
    size_t find (size_t i)
    {
        while (parents[i] != i)
            i = parents[i] = parents[parents[i]];

        return i;
    }

    void unite (size_t a, size_t b) { parents[find (a)] = find (b); }

private:
    std::vector<size_t> parents;
};
