#pragma once

#include "framework/core/SxRect.h"

class DocumentHost;

// Places and areas as the canvas tools pass them around. Right and bottom edges belong to an area.

inline SxPoint viewPointOf (const MouseEvent& event) { return { (float) event.x, (float) event.y }; }
inline SxPoint sumOf (const SxPoint& a, const SxPoint& b) { return { a.x + b.x, a.y + b.y }; }
inline SxPoint differenceOf (const SxPoint& a, const SxPoint& b) { return { a.x - b.x, a.y - b.y }; }

inline SxRect squareAround (const SxPoint& centre, float margin)
{
    return { centre.x - margin, centre.y - margin, centre.x + margin, centre.y + margin };
}

/** The box of two points, in whole numbers. */
SxRect wholeBoxOf (const SxPoint& a, const SxPoint& b);

/** The point at that distance from the first towards the second, which must be another. */
SxPoint pointTowards (const SxPoint& from, const SxPoint& to, double distance);

Rectangle<int> pixelsOf (const SxRect&);
Rectangle<float> discAround (const SxPoint& centre, float diameter);

/** Nothing without a view. */
void repaintViewArea (DocumentHost*, const SxRect& viewArea);

/** Has the main component, when there is one, render that area of the picture again. */
void requestRender (const SxRect& imageArea, bool interactive = false);
