#pragma once

#include "framework/core/OpenCv.h"
#include "framework/core/toolkit.h"

/** Areas of pictures are fractions of their size. */
const juce::Rectangle<float> wholePicture { 0, 0, 1, 1 };

/** A part of a picture at another size, in ARGB. Where it shrinks, every pixel is the mean of those it covers: the
   toolkit's own drawing would skip most of a photograph's pixels and leave speckles. */
Image resamplePicture (const Image& picture, juce::Rectangle<float> area, int width, int height);

/** The pixels of an image without a copy, as long as the data live. Colours are blue, green, red, alpha. */
cv::Mat wrapPixels (const Image::BitmapData&);
