#pragma once

#include "framework/core/toolkit.h"

struct BinaryPackEntry
{
    String name;
    MemoryBlock data;
};

struct BinaryPackGroup
{
    String name;
    std::vector<BinaryPackEntry> entries;
};

/** Writes a content pack as BinaryPack.h reads it: the data, then the index. False when a write failed or the pack
   would pass two gigabytes, which is as far as its positions go. */
bool writeBinaryPack (OutputStream&, const std::vector<BinaryPackGroup>&);
