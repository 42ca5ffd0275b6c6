#pragma once

#include "framework/core/toolkit.h"

/** Where reading a property set stops: six pictures of the largest canvas that do not compress at all. A file of a
    megabyte can inflate to more. */
constexpr int64 mostBytesInPropertySet = 768 << 20;

/** What keeping a key or a value costs beside its bytes; counts towards the limit. */
constexpr int bytesAroundPropertyText = 64;

inline bool canBeReadAgain (const StringPairArray& pairs)
{
    int64 bytes = 0;

    for (auto* texts : { &pairs.getAllKeys(), &pairs.getAllValues() })
        for (auto& text : *texts)
            bytes += bytesAroundPropertyText + (int64) text.getCharPointer().sizeInBytes();

    return bytes <= mostBytesInPropertySet;
}
