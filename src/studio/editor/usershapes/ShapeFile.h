#pragma once

#include "framework/core/Parallel.h"
#include "studio/editor/usershapes/UserShapeEntry.h"

// Files of the user's own shapes: drawings, and pictures that are reduced to one black-and-white shape. What cannot be
// used gives an entry with an error, a sentence for the user, and no outline.

/** False with the error set when the file cannot be a shape or cannot be read. */
bool readShapeBytes (const File&, MemoryBlock&, String& error);

/** Drawings need the message loop to run or the caller to be the message thread. */
UserShapeEntry decodeShapeData (const File&, const MemoryBlock&, const CancelCallback& = {});
UserShapeEntry readShapeFile (const File&, const CancelCallback& = {});
