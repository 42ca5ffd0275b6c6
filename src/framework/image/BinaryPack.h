#pragma once

#include "framework/image/SxSmartPtr.h"

class SxImageAlphaByte;
class SxImageRgbaBytes;

// The content pack: one file beside the program with named pictures, shapes and presets in groups. It is read on first
// use and kept. All functions may be called from any thread. Group names are exact; an entry is asked for by the
// name it is stored under or by that name without folder and extension.

/** Opens the pack; null when there is none. */
using BinaryPackSource = std::function<std::unique_ptr<InputStream>()>;

/** Reads another pack from now on; an empty function stands for the product's own file. */
void setBinaryPackSource (BinaryPackSource);

/** The pack file beside the program, named after the product; null when there is none. */
std::unique_ptr<InputStream> openBinaryPackFile (const String& shortProductName);

/** The groups with at least one entry, in the pack's order. */
StringArray getBinaryPackGroupNames();

int getBinaryPackGroupSize (const String& group);
StringArray getBinaryPackEntryNames (const String& group, bool withExtension);

/** Appends the entry's bytes; false when there is no such entry. */
bool appendBinaryPackData (const String& group, const String& name, MemoryBlock&);

/** A null image when there is no such entry or it is no picture. */
Image loadBinaryPackImage (const String& group, const String& name);
SxRef<SxImageRgbaBytes> loadBinaryPackRgbaImage (const String& group, const String& name);

/** The mean of red, green and blue. */
SxRef<SxImageAlphaByte> loadBinaryPackAlphaImage (const String& group, const String& name);

// Decoded once and lent out until the program ends; message thread only.
SxImageRgbaBytes* getCachedBinaryPackRgbaImage (const String& group, const String& name);
SxImageAlphaByte* getCachedBinaryPackAlphaImage (const String& group, const String& name);

/** A value from the group's option text; empty when there is none. */
String getBinaryPackOption (const String& group, const String& key);
