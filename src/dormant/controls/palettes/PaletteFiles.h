#pragma once

#include "framework/core/SxRgbaPixel.h"

class ColorHistoryAddon;

// A saved palette is two files of one name: its colours as a property list (".vnzk") and a picture of them (".jpg").

/** In the product's folder; it is not created here. */
File getPaletteFolder();

/** In the order of their names. */
Array<File> listPaletteFiles();

File getPalettePicture (const File& paletteFile);

/** Empty for a file that is no XML. Colours and channels that the file lacks are 255. */
std::vector<SxRgbaPixel> readPaletteColours (const File& paletteFile);

/** Saves the history in the palette folder, whatever the name holds; an extension of its own is dropped. False when a
    file could not be written: an older palette of that name is then as it was. */
bool writePalette (const String& name, const ColorHistoryAddon&);
