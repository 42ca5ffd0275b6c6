#pragma once

#include "framework/core/toolkit.h"

// The pictures, the icon and the jig model that the program carries inside itself; drawn while building.

/** Finds an interface picture's data by its name, ignoring ASCII case. A name that is not there gives null and 0. */
void getEmbeddedResource (const String& name, const void*& data, int& length);

/** The same for a file's name: the text before its first dot, blanks as "_", other characters than letters, digits and
    "_" dropped. Null when there is none. */
std::unique_ptr<MemoryBlock> getEmbeddedResourceForFileName (const String& fileName);

/** Finds "icon_png" or "Assembly_Jig_3D_Print_stl". */
const void* getLargeEmbeddedResource (const char* name, int& length);

/** An interface picture, decoded once and shared; a null image when there is none of that name. */
Image getInterfaceImage (const String& name);

/** Named pictures that canvas tools may place; filled with the built-in ones. Registering keeps only the pointer. */
class BuiltInImageRegistry
{
public:
    void add (const String& name, const void* data, int length);

    /** The first entry of that name, ignoring ASCII case; null and 0 when there is none. */
    void find (const String& name, const void*& data, int& length) const;

private:
    struct Entry
    {
        String name;
        const void* data;
        int length;
    };

    std::vector<Entry> entries;
};

BuiltInImageRegistry& getBuiltInImageRegistry();
