#pragma once

#include "framework/image/JpegFile.h"

// Changing the sections of a JPEG file that has been read, and writing it back. The last section, normally the image
// data, stays where it is.

/** The first section of that type, or null. */
JpegSection* findJpegSection (JpegFile&, int type);

/** EXIF goes to the front, everything else behind the leading APP0 and APP1 sections. */
void insertJpegSection (JpegFile&, JpegSection);
bool removeJpegSection (JpegFile&, int type);

/** Removes what no decoder needs and no known program has written. */
bool removeUnknownJpegSections (JpegFile&);

/** Forgets sections and metadata. */
void discardJpegSections (JpegFile&);

/** Keeps the first EXIF, comment, APP13 and XMP section, in this order. */
void discardAllButExif (JpegFile&);

/** Replaces the EXIF section by one that holds only the date. */
void createExifSection (JpegFile&);

/** Declares the picture upright and gives the old orientation in words; null when there is none to change. */
const char* clearOrientation (JpegFile&);

/** Puts another thumbnail into the EXIF section, or none for an empty path. Only a thumbnail behind all other data can
   be replaced. */
bool replaceThumbnail (JpegFile&, const String& path);

/** Writes the thumbnail to a file, or to the standard output for "-". */
bool saveThumbnail (JpegFile&, const String& path);

/** Writes the whole file, which must have been read with its image. A failure leaves an old file as it was. */
bool writeJpegFile (JpegFile&, const String& path);

/** Understands "2009:12:25 10:30:05" with any separators, and "12.25.2009 10:30". */
bool parseExifDate (std::tm&, const String& text);

/** The file's own date in the form of EXIF dates. */
String fileDateText (const JpegFile&);

/** Renames all files that differ from the path only behind its last dot, except to names that exist already. */
void renameCompanionFiles (const String& path, const String& newBasePath);

// Paths with "/" or "\".
bool ensurePathExists (const String& filePath);
String joinPath (const String& base, const String& path);
