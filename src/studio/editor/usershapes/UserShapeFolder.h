#pragma once

#include "framework/core/Parallel.h"
#include "studio/editor/usershapes/UserShapeEntry.h"

/** What one look through the folder of user shapes found. */
struct UserShapeScan
{
    std::vector<UserShapeEntry> entries; // the usable ones by name
    StringArray issues;                  // a line for each problem
    String signature;                    // equal when the same files had the same problems
    int numFiles = 0;
};

/** The decoded files of the last look, so that the next one reads only what is new. */
using UserShapeCache = std::map<String, UserShapeEntry>;

constexpr int maximumUserShapes = 256; // files of any kind
constexpr auto libraryIsFullMessage =
    "The library already contains 256 files. Remove unused files before importing another shape.";

/** Looks through the folder, which is made when it is missing, and the folders in it. */
UserShapeScan openUserShapesFolder (const File& root, UserShapeCache&, const CancelCallback& = {});
