#pragma once

#include "dormant/effects/support/Plane.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** For each pixel the symmetric matrix [[a, b], [b, c]] that says in which directions the picture is smooth there. A
   field of another size than its picture is stretched over it. */
struct TensorField
{
    int getWidth() const { return a.width; }
    int getHeight() const { return a.height; }

    Plane<float> a, b, c;
};

/** At the mask's own size. */
TensorField makeDiffusionTensors (const SxImageAlphaByte& mask);

/** Tensors worked out on a copy that fits a square of that side, and left at that size. */
TensorField makeReducedDiffusionTensors (const SxImageAlphaByte& mask, int side);

// Worked out at about 1000 pixels unless fullSize is set, and multiplied by the picture's size / 1024.
void rgbTensorField (TensorField& result, const SxImageRgbaBytes& image, float tensorBlur, float preBlur,
                     bool resizeBack, bool fullSize);
void maskTensorField (TensorField& result, const SxImageAlphaByte& mask, float tensorBlur, float preBlur,
                      bool resizeBack, bool fullSize);

/** The structure tensors, from which diffusion tensors are derived, at about 1000 pixels. */
void rgbStructureTensorField (TensorField& result, const SxImageRgbaBytes& image, float tensorBlur, float preBlur);

/** Averages the colours along the field's lines, for directions an angle step apart.
    @param weights  may be null; scales the length of each pixel's walks */
void lineIntegralBlur (SxImageRgbaBytes& image, const TensorField& tensors, float amplitude, float stepLength,
                       float angleStepDegrees, float precision, const SxImageAlphaByte* weights);
