#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** Named pictures in SQLite files in the product's folder: a store is a file, a table one list of pictures.

    Every call opens and closes its own connection. A store that cannot be opened is like an empty one, and nothing
    reports an error. The bytes are stored scrambled, so that no other program takes them for pictures. */
struct ImageStore
{
    static File databasePath (const String& store);

    /** In the order in which they were written. */
    static StringArray listKeys (const String& table, const String& store);
    static int countKeys (const String& table, const String& store);

    /** Appends the value; nothing when there is none. */
    static void readBlob (const String& key, const String& table, const String& store, MemoryBlock& output);

    // Null when the key is absent or its value is no picture.
    static Image readImage (const String& key, const String& table, const String& store);
    static SxRef<SxImageRgbaBytes> readRgbaImage (const String& key, const String& table, const String& store);
    /** The mean of red, green and blue. */
    static SxRef<SxImageAlphaByte> readGreyImage (const String& key, const String& table, const String& store);

    // A key that exists keeps its value: delete it first.
    static void writeRgbaImage (const SxImageRgbaBytes&, const String& key, const String& table, const String& store);
    static void writeGreyImage (const SxImageAlphaByte&, const String& key, const String& table, const String& store);
    static void writeBlob (const void* data, int size, const String& key, const String& table, const String& store);

    static void deleteKey (const String& key, const String& table, const String& store);
};
