#pragma once

#include "framework/core/toolkit.h"

/** True when a name ends like that of a picture file that rows and tiles accept from a drag. */
inline bool isPictureFileName (const String& name)
{
    for (auto* ending : { "jpg", "png", "jpeg", "tif", "tiff" })
        if (name.endsWithIgnoreCase (ending))
            return true;

    return false;
}

inline bool containsPictureFile (const StringArray& files)
{
    return std::any_of (files.begin(), files.end(), isPictureFileName);
}
