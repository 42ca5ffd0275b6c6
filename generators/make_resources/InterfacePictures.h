#pragma once

#include "framework/core/toolkit.h"

/** One row of resources/pictures.txt. */
struct PictureRow
{
    String name;
    int width = 0, height = 0;
    bool jpeg = false;
    String kind;  // how it is drawn: glyph, plate, shadow, ...
    String motif; // what: an icon's name, a surface and its rounded corners, ...
    String state; // normal, hover, active, down
};

std::vector<PictureRow> readPictureRows (const File& table);

/** Draws a picture at its full size. Every kind takes its colours from one palette, so that all pictures look like one
    family; the parts of a band (left, middle, right) share their vertical gradient, so that the joints do not show. */
Image drawInterfacePicture (const PictureRow& row);

/** An icon of the icon font, filling a square of the given size around the centre. */
Path iconPath (const String& name, Point<float> centre, float size);

Image newPicture (int width, int height);
