#pragma once

#include "framework/image/SxImageRgbaBytes.h"

// The chooser for one picture file. Both return at once and answer when it has closed.

/** An empty file when the user cancels. */
void browseForImageFile (std::function<void (const File&)> chosen);

/** Null when the user cancels or the file is no picture. */
void browseAndLoadImageFile (std::function<void (SxRef<SxImageRgbaBytes>)> loaded);
