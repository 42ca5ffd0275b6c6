#pragma once

#include "framework/core/SxPropertySet.h"
#include "framework/core/SxRect.h"

/** Everything that goes into a project or preset file, so that a worker can write it without touching the document.

    The file, all numbers little-endian int32: "VER3", offset and length of the thumbnail, the property set, and the
    thumbnail as a JPEG up to the end. */
struct DocumentContainer
{
    /** The key of the document's picture, which the set may hold unpacked. */
    static constexpr auto originalImageKey = "ORIG_IMAGE";

    SxPropertySet properties;
    Image thumbnail;
    bool compressed = true; // the form of the property set
};

// Any thread.

/** A failure leaves an old file as it was. */
bool writeContainerFile (const File&, const DocumentContainer&);

/** False unless the file has the layout above. What it holds is for the caller to check; a damaged set comes empty. */
bool readContainerFile (const File&, SxPropertySet& result);

/** The picture of the file, without reading the rest; null when there is none. */
Image readContainerThumbnail (const File&);

/** Whether the header's tag is there and offset and length add up to the size of the file. */
bool isCompleteContainerFile (const File&);

/** Whether the file begins with the tag. */
bool isContainerFile (const File&);

/** Whether a file with that many layers may be loaded onto the canvas. */
bool layersFitIntoMemory (int layerCount, const SxImageRgbaBytes& canvas, const SxRect& largestWorkingSize);
