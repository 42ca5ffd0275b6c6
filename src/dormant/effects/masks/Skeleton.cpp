#include "dormant/effects/support/PixelLoops.h"

#include <bitset>

namespace
{
constexpr int lowestForeground = 200;

// A neighbourhood's code has one bit for each of its nine pixels, row by row from the highest.
constexpr int north = 128, west = 32, east = 8, south = 2;

/** The codes of pixels that are no line's end and hold nothing together. */
const std::bitset<512>& getDeletable()
{
    static const auto table = []
    {
        std::bitset<512> marked;

        for (size_t code :
             { 19,  22,  23,  25,  26,  27,  30,  31,  50,  51,  52,  54,  55,  58,  59,  62,  63,  88,  89,  90,  91,
               94,  95,  122, 123, 126, 127, 152, 153, 154, 155, 158, 159, 176, 178, 179, 180, 182, 183, 184, 185, 186,
               187, 188, 189, 190, 191, 208, 216, 217, 218, 219, 222, 223, 240, 242, 243, 244, 246, 247, 248, 249, 250,
               251, 252, 253, 254, 255, 304, 306, 307, 308, 310, 311, 314, 315, 318, 319, 378, 379, 382, 383, 400, 408,
               409, 410, 411, 414, 415, 432, 434, 435, 436, 438, 439, 440, 441, 442, 443, 444, 445, 446, 447, 464, 472,
               473, 474, 475, 478, 479, 496, 498, 499, 500, 502, 503, 504, 505, 506, 507, 508, 509, 510, 511 })
            marked.set (code);

        return marked;
    }();

    return table;
}

/** Peels a mask. Only pixels at the rim can go, so it keeps a list of those, and a thick shape costs no more than its
    pixels. */
class Peeler
{
public:
    explicit Peeler (SxImageAlphaByte& maskToPeel)
        : mask (maskToPeel)
        , isListed (mask.width, mask.height)
    {
        forEachPositionInOrder (areaOf (nullptr, mask), [this] (int x, int y) { listIfAtRim (x, y); });
    }

    /** Deletes, all at once, the deletable pixels that are open to that side; false when there is none. */
    bool peel (int side)
    {
        const auto& deletable = getDeletable();

        const auto firstGone = std::partition (rim.begin(), rim.end(),
                                               [&] (Point<int> p)
                                               {
                                                   const int code = codeAt (p.x, p.y);
                                                   return (code & side) != 0 || ! deletable[(size_t) code];
                                               });

        const std::vector gone (firstGone, rim.end());
        rim.erase (firstGone, rim.end());

        for (auto p : gone)
            pixelAt (mask, p.x, p.y) = 0;

        for (auto p : gone)
            forEachPositionInOrder ({ p.x - 1, p.y - 1, p.x + 1, p.y + 1 },
                                    [this] (int x, int y) { listIfAtRim (x, y); });

        return ! gone.empty();
    }

private:
    bool isForeground (int x, int y) const { return mask.contains (x, y) && pixelAt (mask, x, y) >= lowestForeground; }

    int codeAt (int x, int y) const
    {
        int code = 0;
        forEachPositionInOrder ({ x - 1, y - 1, x + 1, y + 1 },
                                [&] (int column, int row) { code = 2 * code + isForeground (column, row); });
        return code;
    }

    void listIfAtRim (int x, int y)
    {
        if (isForeground (x, y) && pixelAt (isListed, x, y) == 0
            && (~codeAt (x, y) & (north | west | east | south)) != 0)
        {
            pixelAt (isListed, x, y) = 1;
            rim.emplace_back (x, y);
        }
    }

    SxImageAlphaByte& mask;
    SxImageAlphaByte isListed;
    std::vector<Point<int>> rim;
};
}

void SxImageAlphaByte::thinToSkeleton()
{
    Peeler peeler (*this);

    for (bool changed = true; std::exchange (changed, false);)
        for (int side : { north, south, west, east })
            changed |= peeler.peel (side);
}
