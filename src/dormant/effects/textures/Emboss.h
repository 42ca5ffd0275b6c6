#pragma once

#include "dormant/effects/support/Bytes.h"

/** The whole numbers with which an emboss filter shades a normal made of height differences. */
struct EmbossLight
{
    int lx = 0, ly = 0; // the light's direction has the length 255
    int nz2 = 0;        // the normal's constant z, squared
    int nzLz = 0;       // and times the light's
    int lz = 0;
    double background = 0; // the shade of a flat place
    ByteTable heightTable {};
};

void initEmbossLight (EmbossLight& light, float azimuthDegrees, float elevationDegrees, float depth);

/** Turns a row of grey pixels, or with three bytes for each colour of red, green and blue ones, into one height byte
   for each, in place. Alpha, which comes last, lowers them. */
void convertRowToHeights (uint8* row, int count, int bytesPerColour, bool hasAlpha, const ByteTable& table);
