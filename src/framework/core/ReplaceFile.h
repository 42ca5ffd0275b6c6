#pragma once

#include "framework/core/toolkit.h"

/** Writes a file so that the old one or the new one is there, whole, at every moment: the content goes to a file beside
    the target, which is flushed to the disk and moved over the target only when every write succeeded.

    @param write  gets a stream that remembers a failed write, and returns false to give up. Not called where no
                  file can be written, so work that takes long belongs in it
    @returns      false when anything failed; the target is then as it was */
bool replaceFile (const File& target, const std::function<bool (OutputStream&)>& write);

/** The same for content that is in memory. */
bool replaceFile (const File& target, const void* data, size_t size);
