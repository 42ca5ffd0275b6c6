#pragma once

#include "dormant/effects/support/Bytes.h"

/** All bytes, each once: the sixteen given ones, then the others in an order that follows from those. */
constexpr ByteTable makeNoisePermutation (const std::array<uint8, 16>& start)
{
    ByteTable table {};

    for (size_t i = 0; i < table.size(); ++i)
        table[i] = (uint8) i;

    uint32 state = 0;

    for (size_t i = 0; i < table.size(); ++i)
    {
        state = state * 1664525 + 1013904223 + start[i % start.size()];
        size_t picked = i < start.size() ? i : i + (state >> 16) % (table.size() - i);

        while (i < start.size() && table[picked] != start[i])
            ++picked;

        const auto value = table[picked];
        table[picked] = table[i];
        table[i] = value;
    }

    return table;
}

inline constexpr auto noisePermutation0 =
    makeNoisePermutation ({ 211, 49, 87, 153, 162, 229, 50, 233, 76, 21, 178, 205, 224, 11, 1, 133 });
inline constexpr auto noisePermutation1 =
    makeNoisePermutation ({ 142, 36, 229, 236, 51, 185, 89, 116, 4, 125, 176, 183, 225, 231, 13, 129 });
inline constexpr auto noisePermutation2 =
    makeNoisePermutation ({ 14, 189, 160, 196, 252, 105, 25, 192, 210, 248, 142, 81, 40, 251, 140, 161 });
inline constexpr auto noisePermutation3 =
    makeNoisePermutation ({ 88, 18, 93, 91, 242, 140, 3, 66, 119, 172, 228, 247, 139, 252, 202, 157 });

/** A number from 0 to 65535 that depends on the low 16 bits of a ^ b. */
inline int hashLatticePair (int a, int b)
{
    const auto both = (size_t) (a ^ b), low = both & 255, high = (both >> 8) & 255;
    return noisePermutation3[high ^ noisePermutation2[low]] << 8 | noisePermutation1[noisePermutation0[high] ^ low];
}
