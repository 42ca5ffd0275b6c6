#pragma once

#include "framework/core/toolkit.h"

// Handing a picture to another program of the maker.

/** The programs that lie directly in a folder, by name, without this one. */
Array<File> findMakerPrograms (const String& folderPath);

/** Writes "NAME.png", or "NAME(1).png" and so on where that is taken. No file when it could not be written whole. */
File writePictureToHandOver (const Image&, const File& folder, const String& pictureName);

/** Starts the program with the picture's path as its one argument. */
bool launchProgram (const File& picture, const File& program);
