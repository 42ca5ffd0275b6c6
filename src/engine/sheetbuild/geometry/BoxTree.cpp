#include "engine/sheetbuild/geometry/BoxTree.h"

void BoxTree::build (std::vector<Box> runs)
{
    if (runs.empty())
        return;

    levels.push_back (std::move (runs));

    while (levels.back().size() > 1)
    {
        const auto& below = levels.back();
        std::vector<Box> above ((below.size() + 1) / 2);

        for (size_t i = 0; i < above.size(); ++i)
            above[i] = Box::around (below[2 * i], below[jmin (2 * i + 1, below.size() - 1)]);

        levels.push_back (std::move (above));
    }
}
