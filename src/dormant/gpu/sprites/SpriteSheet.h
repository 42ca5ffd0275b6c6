#pragma once

#include "framework/core/SxRect.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/image/SxImageRgbaFloat.h"

/** One dab picture of a sheet. */
struct SpriteSheetEntry
{
    String name;
    SxRect rect = kUnsetRect;   // its pixels in the atlas
    float strokeWidthScale = 1; // widens the dab across the stroke
    int firstIndex = 0;         // of its two triangles in the sheet's quadIndices
    SxRgbaPixel averageColour;  // in the byte order that the atlas had when the entry was added
    SxRgbaFloatPixel averageLab;
};

struct QuadVertex
{
    float x, y, u, v;
};

/** Pairs of texture coordinates, clockwise from the top left corner. */
using QuadTexCoords = std::array<float, 8>;

/** An atlas of dab pictures and where each lies in it. Renderers want the atlas in the byte order red, green, blue,
    alpha. Queries answer with zeros for an entry that is not there. */
class SpriteSheet
{
public:
    SpriteSheet() = default;
    virtual ~SpriteSheet();

    /** @param convert  whether its bytes are still in the order of a raster */
    virtual void setImage (SxRef<SxImageRgbaBytes> atlas, bool convert);

    /** An atlas that is not the sheet's alone gets its byte order back when the sheet lets go of it. */
    virtual void setOwnsImage (bool owns) { ownsImage = owns; }

    /** Its rectangle is cut to the atlas. Entries are added with the numbers 0, 1, 2 and so on. */
    virtual void addEntry (SpriteSheetEntry, int number);

    /** Takes the atlas and the entries that the property list describes, their places multiplied by the scale. */
    void loadFromPlist (SxRef<SxImageRgbaBytes> atlas, const String& plistText, float scale);

    /** Null when there is none. */
    const SpriteSheetEntry* getEntry (int i) const;
    QuadTexCoords getEntryTexCoords (int i) const;

    /** The entry's proportions at the width or the height given, whichever is its longer side. */
    SxPoint getDabSize (int i, const SxPoint& maxSize) const;
    float getSmallestDabSide (const SxPoint& maxSize) const;

    SxRef<SxImageRgbaBytes> createEntryImage (int i) const;

    /** For an atlas that is about to get that size. */
    void rescaleEntries (int newWidth, int newHeight);

    std::vector<SpriteSheetEntry> entries;
    SxRef<SxImageRgbaBytes> image;
    bool convertsByteOrder = true;
    uint32 textureId = 0; // as a SpriteSheetList gave it last
    std::vector<QuadVertex> quadVertices;
    std::vector<int> quadIndices;

private:
    void giveImageBack();

    bool ownsImage = true;

    JUCE_DECLARE_NON_COPYABLE (SpriteSheet)
};
