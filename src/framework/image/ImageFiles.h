#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// Pictures from files and by name. What cannot be read gives null and no message.

/** Reads a TIFF, PNG, JPEG, GIF or raw picture; photographs are turned upright. */
SxRef<SxImageRgbaBytes> loadImageFile (const File&);

/** The same with what decodeImage tells about the file. "resX" and "resY" are a photograph's own resolution when its
   EXIF data give one. */
SxRef<SxImageRgbaBytes> loadImageFile (const File&, NamedValueSet& properties);

/** An interface picture by its resource name. */
SxRef<SxImageRgbaBytes> loadEmbeddedImage (const String& name);
SxRef<SxImageAlphaByte> loadEmbeddedAlphaImage (const String& name); // grey values

/** The same, decoded once and kept until the program ends. On the message thread. */
SxImageRgbaBytes* getCachedEmbeddedImage (const String& name);
SxImageAlphaByte* getCachedEmbeddedAlphaImage (const String& name);

/** A picture that canvas tools have registered. */
SxRef<SxImageRgbaBytes> loadRegisteredImage (const String& name);

/** A registered picture, a large embedded resource, or the file of that path, whichever is found first. */
SxRef<SxImageRgbaBytes> loadNamedImage (const String& name);

/** The grey values of a registered picture or of the file of that path. */
SxRef<SxImageAlphaByte> loadNamedAlphaImage (const String& name);
