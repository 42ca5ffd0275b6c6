#pragma once

#include <vector>

/** Spreads from the pixels in the queue to their neighbours, the nearest first: left, right, above, below. In the end
   the queue holds every pixel that was reached.
    @param enter  called as enter (from, to) for every neighbour; true when the spreading goes on from there. It has to
                  refuse pixels that it has let in before */
template <class Enter>
void spreadPixels (std::vector<int>& queue, int width, int height, Enter&& enter)
{
    for (size_t next = 0; next < queue.size(); ++next)
    {
        const auto from = queue[next];
        const auto x = from % width, y = from / width;

        const auto visit = [&] (int to)
        {
            if (enter (from, to))
                queue.push_back (to);
        };

        if (x > 0)
            visit (from - 1);

        if (x < width - 1)
            visit (from + 1);

        if (y > 0)
            visit (from - width);

        if (y < height - 1)
            visit (from + width);
    }
}
