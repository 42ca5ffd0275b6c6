#pragma once

#include "framework/core/SxRect.h"

class SxImageAlphaByte;
class SxImageRgbaBytes;
struct SxRgbaPixel;

/** A rotated ellipse on the canvas with a soft falloff from an inner fraction of its radii to the rim. In its unit
   frame it is the circle of radius 1. Call updateAngleCache after changing the angle or the radii. */
struct SxEllipseShape
{
    void updateAngleCache();

    void mapFromUnit (SxPoint&) const;
    void mapToUnit (SxPoint&) const;

    /** 0 at the centre, 1 on the rim. */
    double normalisedDistance (const SxPoint&) const;

    /** Strictly inside the rim. */
    bool containsPoint (const SxPoint&) const;

    float radiusAtAngle (double unitAngle) const;
    SxPoint pointAtAngle (double unitAngle) const;

    /** Of the box that turns with the ellipse: 0 top left, 1 top right, 2 bottom left, 3 bottom right. */
    SxPoint boxCorner (int index) const;

    /** Whole numbers, as SxTransform::getPixelBounds. */
    SxRect getPixelBounds() const;

    /** The rim's ends: 0 top, 1 right, 2 bottom, 3 left; (0, 0) for any other. */
    SxPoint getHandlePosition (int handle) const;

    /** Fits centre and radii into another canvas (see SxPoint::scaleForFit). */
    void rescale (SxPoint newSize, SxPoint oldSize, int mode);

    // Drawing; these are in the raster library, and refresh the cached values themselves.
    void renderFalloffMask (SxImageAlphaByte& mask, bool invert, bool boundsOnly);
    void drawOutlineInMask (SxImageAlphaByte& mask, bool erase);
    void drawOutlineInImage (SxImageRgbaBytes& picture, bool erase);
    void drawHandlesInImage (SxImageRgbaBytes& picture, bool erase, int dotRadius, int crossHalfLength,
                             bool drawCentre);
    void renderFalloffInImage (SxImageRgbaBytes& picture, SxRgbaPixel colour, bool invert);

    SxPoint center;
    SxPoint radius { 1.0f, 1.0f };

    /** Radians; positive turns the x axis towards +y, clockwise on the screen. */
    double angle = 0;

    /** Distances up to this fraction, 0 to 1, get the full falloff value. */
    double inner = 0;
    bool marked = false;

    double cosAngle = 1, sinAngle = 0, cosNegAngle = 1, sinNegAngle = 0, invRadiusX = 1, invRadiusY = 1;
};
