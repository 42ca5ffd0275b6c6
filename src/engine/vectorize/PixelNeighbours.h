#pragma once

#include "framework/core/OpenCv.h"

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

/** Gives every pixel that is not marked what the nearest marked one holds.
    @param marked  8-bit, not 0 for marked pixels */
template <class Type>
void fillUnmarked (cv::Mat& picture, const cv::Mat& marked)
{
    auto* pixels = picture.ptr<Type>();
    std::vector<uchar> filled (marked.begin<uchar>(), marked.end<uchar>());
    std::vector<int> queue;

    for (size_t i = 0; i < filled.size(); ++i)
        if (filled[i] != 0)
            queue.push_back ((int) i);

    if (queue.size() == filled.size())
        return;

    spreadPixels (queue, picture.cols, picture.rows,
                  [&] (int from, int to)
                  {
                      if (filled[(size_t) to] != 0)
                          return false;

                      filled[(size_t) to] = 255;
                      pixels[to] = pixels[from];
                      return true;
                  });
}
