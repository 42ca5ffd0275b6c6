#pragma once

#include "framework/core/toolkit.h"

class GenericImageList;

/** Where the pictures of a row's list come from. */
struct ImageListSource
{
    /** A group of the content pack. */
    ImageListSource (const String& packGroup)
        : group (packGroup)
    {
    }
    ImageListSource (const char* packGroup)
        : group (packGroup)
    {
    }

    /** Encoded pictures in memory; they and the arrays of their addresses and sizes must outlive the list. */
    ImageListSource (int count, const char* const* itemNames, const void* const* pictureData, const int* pictureSizes)
        : names (itemNames, count)
        , data (pictureData)
        , sizes (pictureSizes)
    {
    }

    String group;
    StringArray names;
    const void* const* data = nullptr;
    const int* sizes = nullptr;
};

/** Makes a new list a button of 50 x 50 that opens three columns of pictures, and adds it to a row, which then owns it.
    @param topLeft  two expressions, "left, top" */
void addRowImageList (Component& row, GenericImageList&, const ImageListSource&, const String& title,
                      const String& topLeft);
