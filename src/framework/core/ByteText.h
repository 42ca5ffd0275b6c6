#pragma once

#include "framework/core/toolkit.h"

/** Reads the toolkit's text form of bytes: their number, a dot, then six bits in each character. False for a text that
    is damaged or cut short; the toolkit's own reader would reserve whatever number stands there. */
bool bytesFromText (const String& text, MemoryBlock& bytes);
