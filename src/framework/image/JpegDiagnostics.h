#pragma once

#include "framework/core/toolkit.h"

class ExifData;

/** Switches for looking into photographs from a debugger or a test; the program sets none. They are set while no other
    thread reads a photograph. Listings go to the standard output. */
struct JpegDiagnostics
{
    enum ListingLevel
    {
        noListing,
        listTags, // with sections and the XMP text
        listTableHeaders,
        listTableContents
    };

    int listingLevel = noListing;
    bool dumpsMap = false; // the byte ranges of directories, values and thumbnail
    bool quiet = false;    // renamed files are not named
    String fileName;       // shown in warnings
};

extern JpegDiagnostics jpegDiagnostics;

inline bool isListing (int level = JpegDiagnostics::listTags) { return jpegDiagnostics.listingLevel >= level; }

// Each of these prints only when its switch is on.

[[gnu::format (printf, 1, 2)]] void printListing (const char* format, ...);
[[gnu::format (printf, 1, 2)]] void printMap (const char* format, ...);

/** Four blanks for each level of directories. */
const char* getListingIndent (int level);

void listExifTagName (int tag, int level);
void listGpsTagName (int tag);

/** Ends the line that the tag's name began. */
void listExifValue (const ExifData&, size_t offset, size_t size, int format);

void listUnknownMakerNote (const ExifData&, size_t offset, size_t size);
void dumpExifBytes (const ExifData&);

// Sections come with their two length bytes in front.
void listXmpText (const std::vector<uint8>& section);
void listHuffmanTables (const std::vector<uint8>& section);
void listQuantisationTable (int index, int precision, const std::array<int, 64>& values);
