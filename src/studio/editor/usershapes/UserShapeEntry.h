#pragma once

#include "framework/core/toolkit.h"

/** One file of the user's own shapes. */
struct UserShapeEntry
{
    bool isUsable() const { return error.isEmpty() && ! outline.isEmpty(); }

    File file;
    String name;           // below the folder of user shapes, with "/" between folders
    String error;          // why it cannot be used
    bool unread = false;   // the reading failed or was cancelled, so the next one may end otherwise
    Path outline, engrave; // in the units of the file
    Image thumbnail;
    bool hadColour = false; // several colours were made one shape
};
