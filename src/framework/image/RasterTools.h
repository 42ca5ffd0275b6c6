#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** Undoes the multiplication of a pixel's colours by its alpha. */
inline SxRgbaPixel divideByAlpha (SxRgbaPixel p)
{
    if (p.alpha == 255)
        return p;

    if (p.alpha == 0)
        return {};

    const auto divided = [a = (int) p.alpha] (int c) { return (uint8) jmin (255, c * 255 / a); };
    return { p.alpha, divided (p.red), divided (p.green), divided (p.blue) };
}

/** The same, rounded. Multiplied again and rounded it gives the same pixel: for what files hold. */
inline SxRgbaPixel divideByAlphaRounded (SxRgbaPixel p)
{
    if (p.alpha == 255)
        return p;

    if (p.alpha == 0)
        return {};

    const auto divided = [a = (int) p.alpha] (int c) { return (uint8) jmin (255, (c * 255 + a / 2) / a); };
    return { p.alpha, divided (p.red), divided (p.green), divided (p.blue) };
}

/** Copies whole rows; both rectangles have to lie inside their pictures. */
void copyRectUnclipped (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect& sourceRect,
                        const SxPoint& point);

/** The same from a mask: its byte goes into all four channels. */
void copyAlphaRectToRgbaUnclipped (SxImageRgbaBytes& dest, const SxImageAlphaByte& source, const SxRect& sourceRect,
                                   const SxPoint& point);

/** Paints a frame from nine pictures: top left corner, top, top right corner, left, centre (may be null), right, bottom
    left corner, bottom, bottom right corner. The corners keep their size times the scale, the rest is stretched. */
void drawNinePieceFrame (SxImageRgbaBytes& dest, const std::vector<SxImageRgbaBytes*>& pieces, float scale,
                         const SxRect& rect);

/** The median of the square of 2 * radius + 1 pixels around each pixel, each channel for itself. Both pictures have the
    same size and may be one and the same. */
void medianFilterRgba (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int radius);

/** Shrinks a rectangle towards the size of a bound and keeps its proportions: a wide one takes the bound's height, any
    other the bound's width, so that it may still reach beyond the bound. It never grows. */
SxRect fitRectWithinBound (SxRect& rect, const SxRect& bound);

/** Sets one pixel of a mask when it lies inside and skip is not 255. */
void plotMaskValue (SxImageAlphaByte& mask, uint8 value, int x, int y, uint8 skip);

/** The grey values of a picture in memory, or in the stream when there is one; null when it is damaged. */
SxRef<SxImageAlphaByte> loadAlphaImageFromData (const void* data, int length, InputStream* stream = nullptr);
