#pragma once

#include "dormant/effects/support/Bytes.h"
#include "framework/image/SxImageRgbaBytes.h"

// Brightness and contrast run from -1 to 1, and 0 changes nothing. Contrast is an S-curve around middle grey.

/** Brightness scales the levels towards black or white. */
void adjustBrightnessContrast (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float brightness, float contrast,
                               const SxRect* rect = nullptr);

/** Brightness shifts the levels by up to 100. */
void adjustBrightnessShiftContrast (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float brightness,
                                    float contrast, const SxRect* rect = nullptr);

/** The table that adjustBrightnessContrast uses. */
ByteTable makeBrightnessContrastTable (float brightness, float contrast);

// Each thread keeps the table of its last call. Even a contrast of 0 may cost these a level.
void adjustPixelBrightnessContrast (SxRgbaPixel& pixel, float brightness, float contrast);
void adjustByteBrightnessContrast (uint8& value, float brightness, float contrast);

/** For a value from 0 to 1. */
float adjustBrightnessContrastValue (float value, float brightness, float contrast);

/** Turns colours from 128 up into their opposites. */
void solarize (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source);
