#pragma once

#include "framework/core/toolkit.h"

/** Reads a picture that comes from outside: PNG, JPEG, GIF or the raw format. Every such picture goes through here,
   since the toolkit's own decoders do not survive damaged files. The image carries the file's resolution, transparency
   and markers as properties.

    @returns a null image for anything that is no picture, is damaged or declares an absurd size */
Image decodeImage (InputStream&);
Image decodeImage (const File&);
