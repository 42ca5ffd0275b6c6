#pragma once

#include "framework/core/toolkit.h"

#include <juce_cryptography/juce_cryptography.h>

/** A file as it was when the program last read or wrote it. */
class KnownFile
{
public:
    KnownFile() = default;

    explicit KnownFile (const File& file)
        : time (file.getLastModificationTime())
        , contents (file)
    {
    }

    /** Its time alone does not tell: a file server may set its own a moment later. */
    bool isStill (const File& file) const { return file.getLastModificationTime() == time || MD5 (file) == contents; }

private:
    Time time;
    MD5 contents;
};
