#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

struct SxRect;

// Networks that look at pictures. Their model files lie beside the program and may be missing.

/** The model's file, or an empty text when there is none. */
String findModelFile (const String& modelName);

/** Marks a picture's main subject with bright pixels. Any thread may call; they take turns.
    @param mask  of the picture's size; untouched when this fails
    @returns false when there is no usable model */
bool computeSaliencyMask (const SxImageRgbaBytes* picture, SxImageAlphaByte* mask, const String& modelName);

/** Divides a saliency mask into sure subject (255), sure background (128) and undecided (0). Masks of different sizes
   are left alone.
    @param upper, lower  the least value of the subject, the greatest of the background */
void makeTrimap (const SxImageAlphaByte* saliency, SxImageAlphaByte* trimap, int upper, int lower);

/** One thread at a time.
    @param smallestWidth  of a face, as a fraction of the picture's width */
bool detectFaces (const SxImageRgbaBytes* picture, std::vector<SxRect>& faces, float lowestScore, float smallestWidth,
                  const String& modelName);
