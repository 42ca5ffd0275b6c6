#pragma once

#include "framework/image/PixelArithmetic.h"

// The loop of all blends, in the widest vector code that the processor has. Every form gives the same bytes.

// Under the sanitizers no loop becomes vector code, which is no fault.
#pragma clang diagnostic ignored "-Wpass-failed"

namespace VectorCode
{
// Pixels come and go as whole words: with byte fields the compiler does not find the way to work on many at once.
inline SxRgbaPixel load (const SxRgbaPixel& place)
{
    uint32 word;
    std::memcpy (&word, &place, sizeof (word));
    return SxRgbaPixel (ByteOrder::swapIfBigEndian (word));
}

inline void store (SxRgbaPixel& place, SxRgbaPixel pixel)
{
    const uint32 word = ByteOrder::swapIfBigEndian (pixel.getPacked());
    std::memcpy (static_cast<void*> (&place), &word, sizeof (word));
}

inline uint8 load (uint8 place) { return place; }
inline void store (uint8& place, uint8 value) { place = value; }

template <class Pixel>
void store (const Pixel&, Pixel)
{
}

template <class Blend, class... Pixels>
[[gnu::always_inline, gnu::flatten]] inline void loop (Blend blend, int count, Pixels*... rows)
{
    // The width is that of several registers: a blend is one long chain, and the processor overlaps chains that stand
    // together.
#pragma clang loop vectorize(assume_safety) vectorize_width(32)
    for (int i = 0; i < count; ++i)
    {
        [&] (auto... values)
        {
            blend (values...);
            (store (rows[i], values), ...);
        }(load (rows[i])...);
    }
}

// Never inlined: the warning above would then be given where it is not turned off.
template <class Blend, class... Pixels>
[[gnu::noinline]] void plainLoop (Blend blend, int count, Pixels*... rows)
{
    loop (blend, count, rows...);
}

#if JUCE_INTEL
template <class Blend, class... Pixels>
[[gnu::target ("avx2")]] void avx2Loop (Blend blend, int count, Pixels*... rows)
{
    loop (blend, count, rows...);
}

template <class Blend, class... Pixels>
[[gnu::target ("avx512bw,avx512dq,avx512vl")]] void avx512Loop (Blend blend, int count, Pixels*... rows)
{
    loop (blend, count, rows...);
}
#endif
}

/** Calls blend with the pixels, or a mask's bytes, at each place of some rows, and stores what it leaves of those whose
    rows are not const. Two rows are the same or do not overlap. The blend should hold copies of what it needs, and call
    only what the compiler can see. */
template <class Blend, class... Pixels>
void blendRows (Blend blend, int count, Pixels*... rows)
{
#if JUCE_INTEL
    if (__builtin_cpu_supports ("avx512bw") && __builtin_cpu_supports ("avx512dq")
        && __builtin_cpu_supports ("avx512vl"))
        return VectorCode::avx512Loop (blend, count, rows...);

    if (__builtin_cpu_supports ("avx2"))
        return VectorCode::avx2Loop (blend, count, rows...);
#endif

    VectorCode::plainLoop (blend, count, rows...);
}
