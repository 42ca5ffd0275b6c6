#pragma once

#include "framework/core/toolkit.h"

/** Files that can become shapes, and what is said of others. */
struct ArtworkKind
{
    const char* extensions;
    const char* unsupported;
};

constexpr ArtworkKind artworkFiles { "svg;png;jpg;jpeg;gif", "Unsupported format. Use SVG, PNG, JPEG or GIF." };
constexpr ArtworkKind pictureFiles { "png;jpg;jpeg;gif", "Unsupported format. Use PNG, JPEG or GIF." };

/** Why dropped files cannot be used, as a sentence for the user; empty when they can. Whoever takes drops shows
    interest in all of them, so that each is answered. */
String explainUnusableDrop (const StringArray& files, const ArtworkKind&);
