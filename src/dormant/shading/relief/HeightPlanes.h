#pragma once

#include "dormant/effects/support/SxFloatPlane.h"
#include "framework/core/SxPoint.h"

// In a plane of heights larger is higher.

/** The lowest value goes into x and the highest into y, starting from 65535 and -65535. */
SxPoint& findFloatPlaneRange (const SxFloatPlane&, SxPoint& range);
SxPoint rangeOf (const SxFloatPlane&);

/** Pulls a point towards a centre by the height under it, so that raised areas look magnified. It ends on the plane. */
void displaceByHeightAround (float& x, float& y, const float centre[2], const SxFloatPlane&, float strength);
void displaceByHeight (float& x, float& y, const SxFloatPlane&, float strength); // the plane's centre
