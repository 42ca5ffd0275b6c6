#pragma once

#include "framework/core/QuadInverse.h"
#include "framework/core/SxRect.h"
#include "framework/core/SxSegment.h"

class SxImageAlphaByte;
class SxImageRgbaBytes;
struct SxRgbaPixel;

/** A rectangle placed on the canvas by centre, size and rotation. Whatever the user moves, scales and turns there is
   one.

    Corners: 0 top left, 1 bottom left, 2 top right, 3 bottom right. In local coordinates (u, v) they are (0, 0), (0,
   1), (1, 0) and (1, 1). Handles: 0 to 3 the corners, then the middles of the top, bottom, left and right edge.

    The corners and the map between canvas and local coordinates hold only after updateCorners: call it whenever centre,
    orientation or scale have changed, also through an operation of this class. */
class SxTransform : public QuadInverse
{
public:
    SxTransform() = default;
    SxTransform (const SxPoint& centre, double orientation, const SxPoint& scale);
    SxTransform (const SxTransform&) = default;
    SxTransform& operator= (const SxTransform&) = default;
    virtual ~SxTransform() = default;

    virtual void updateCorners();

    /** Fits centre and size into another canvas (see SxPoint::scaleForFit). */
    virtual void rescale (SxPoint newSize, SxPoint oldSize, int mode);

    /** Whole numbers, right and bottom inclusive. */
    SxRect getPixelBounds() const;

    void mapToLocal (SxPoint&) const;
    void mapFromLocal (SxPoint&) const;

    /** 1 inside, 0 outside; feathered it falls to 0 across one canvas unit outside each edge. */
    float coverageAt (float x, float y, bool feather) const;
    bool contains (const SxPoint&) const;

    SxPoint getHandlePosition (int handle) const;

    /** Drags a handle to a canvas point.
        @param constrain   a corner keeps the proportions; an edge moves together with the opposite one
        @param keepCentre  a corner grows the quad about its centre instead of away from the opposite corner */
    void moveHandle (int handle, const SxPoint& position, bool constrain, bool keepCentre, const SxPoint& minimumSize);

    /** 0 left, 1 bottom, 2 right, 3 top. */
    SxSegment getEdge (int edge) const;

    /** Keeps this quad where it was in relation to a frame that has changed, and updates the corners. */
    void remapBetween (SxTransform newFrame, SxTransform oldFrame);

    bool intersectsRect (const SxRect&) const;
    bool overlaps (const SxTransform& other) const;

    /** The bounds of what both quads cover, or kUnsetRect. */
    SxRect intersectionBounds (const SxTransform& other) const;

    // Drawing; these are in the raster library. Each updates the corners first and stays within the clip rectangle.
    void drawImage (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* clip, bool feather,
                    bool bilinear, float opacity);
    void drawImageClipped (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, SxTransform sourceTransform,
                           const SxRect* clip, bool feather);
    void drawMask (SxImageAlphaByte& dest, const SxImageAlphaByte& source, const SxRect* clip, bool feather,
                   bool bilinear, float opacity);
    void drawCoverage (SxImageAlphaByte& dest, const SxRect* clip, bool feather);
    void fillThroughMask (SxImageRgbaBytes& dest, const SxImageAlphaByte& source, SxRgbaPixel colour,
                          const SxRect* clip, bool feather, bool bilinear, float opacity);
    void drawFrameMask (SxImageAlphaByte& dest, float frameWidth, const SxRect* clip);

    SxPoint center;

    /** Radians; positive turns counter-clockwise on the screen. */
    double orientation = 0;

    /** Full width and height in canvas units. */
    SxPoint scale { 100.0f, 100.0f };
    SxPoint corners[4];
};
