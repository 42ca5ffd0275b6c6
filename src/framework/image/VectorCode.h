#pragma once

#include "framework/core/SxRgbaPixel.h"

// What a pixel loop needs to become good vector code.

// Twice as fast where the processor has the wider registers.
#if JUCE_INTEL
    #define KELVANE_ALSO_FOR_AVX2 __attribute__ ((target_clones ("avx2", "default")))
#else
    #define KELVANE_ALSO_FOR_AVX2
#endif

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
