#pragma once

#include "framework/core/toolkit.h"

/** Keeps images by name in memory while they are in use, and for as long as the program runs in files of its own. */
class ImageCacheFile
{
public:
    /** Null when nothing was added under that name. */
    static Image getFromCache (const String& key);
    static void addImageToCache (const Image&, const String& key);

    /** How long an image that nobody uses stays in memory; two seconds at first. */
    static void setCacheTimeout (int milliseconds);
    static void releaseUnusedImages();

private:
    class Pimpl;
};
