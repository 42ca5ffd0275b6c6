#pragma once

#include "framework/core/SxRgbaPixel.h"

// What a pixel loop needs to become good vector code.

#if JUCE_INTEL
template <class Loop>
[[gnu::target ("avx2"), gnu::flatten]] void runWithAvx2 (Loop loop)
{
    loop();
}
#endif

/** Runs a loop in the form that suits the processor: twice as fast where it has the wider registers. The loop should
    hold copies of what it needs. */
template <class Loop>
void runAsVectorCode (Loop loop)
{
#if JUCE_INTEL
    if (__builtin_cpu_supports ("avx2"))
        return runWithAvx2 (loop);
#endif

    loop();
}

// Pixels as whole words: with byte fields the compiler does not find the way to work on four pixels at once.
inline uint32 loadWord (const SxRgbaPixel& pixel)
{
    uint32 word;
    std::memcpy (&word, &pixel, sizeof (word));
    return ByteOrder::swapIfBigEndian (word);
}

inline void storeWord (SxRgbaPixel& pixel, uint32 word)
{
    word = ByteOrder::swapIfBigEndian (word);
    std::memcpy (static_cast<void*> (&pixel), &word, sizeof (word));
}
