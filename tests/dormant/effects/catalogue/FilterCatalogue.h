#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** One filter of the library with settings that show what it does. */
struct CatalogueEntry
{
    enum Kind
    {
        plain,
        limited, // takes a rectangle
        varies,  // from run to run, or when it works in place
        slow     // works at about 1000 pixels, however small the picture
    };

    /** Filters the picture, or its greys, in place or into a copy. */
    std::function<SxRef<SxImageRgbaBytes> (const SxImageRgbaBytes& picture, bool inPlace, const SxRect* rect)> run;

    String name;
    Kind kind;
};

const std::vector<CatalogueEntry>& getFilterCatalogue();

/** Opaque and the same every time: smooth colours with edges and some noise. */
SxRef<SxImageRgbaBytes> makeScene (int width, int height);
