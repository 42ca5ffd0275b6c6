#pragma once

#include "framework/core/SxPlacement.h"
#include "framework/core/toolkit.h"

class DocumentHost;

// The handles of a placed item, the same in every tool that moves items. All sizes are view pixels.

namespace PlacementHandles
{
constexpr float hitRadius = 15.0f;
constexpr float discSize = 16.0f;

/** From where on a press has become a drag. */
constexpr float dragThreshold = 3.0f;

/** The shortest side that a handle leaves of an item, in pixels of the document. */
constexpr float minimumSize = 15.0f;

/** From the lower edge to the knob that turns the item. */
constexpr float knobDistance = 35.0f;

/** Beyond the item's bounds, handles and outline are drawn within this margin. */
constexpr float margin = 75.0f;

const Colour normalColour (0xFFFFFFFF);
const Colour lockedColour (0xFF969696);

/** -1 none, 0 to 3 the corners, 4 the knob. */
constexpr int noHandle = -1;
constexpr int knob = 4;

bool isLocked (const SxPlacement&);
Colour colourOf (const SxPlacement&);

/** So small that its middle counts as a handle, or its corners would leave nothing to move it by. */
bool isSmall (const DocumentHost&, const SxTransform& item);

SxPoint getCorner (const DocumentHost&, const SxTransform& item, int corner);
SxPoint getKnob (const DocumentHost&, const SxTransform& item);

/** The handle under the pointer. On a small item the middle wins, so that it can still be moved. */
int findHandle (const DocumentHost&, const SxTransform& item, const SxPoint& pointer);

/** The orientation that has the knob point from the centre to that place in the document. */
double angleTowards (const SxPoint& centre, const SxPoint& place);

void drawOutline (Graphics&, const DocumentHost&, const SxTransform& item, float thickness = 2.0f);

/** A disc with a grey rim 1 pixel wide, in the colour given. */
void drawDisc (Graphics&, const SxPoint& centre, float diameter, Colour colour);

void drawCorners (Graphics&, const DocumentHost&, const SxTransform& item, Colour colour);
void drawKnob (Graphics&, const DocumentHost&, const SxTransform& item, Colour colour);
}
