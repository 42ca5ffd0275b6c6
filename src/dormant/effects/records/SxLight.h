#pragma once

#include "framework/core/SxRgbaPixel.h"

class SxPropertySet;

/** One light of a relief: where it comes from, its colour, and the shadow it casts. A copy is never selected. */
class SxLight
{
public:
    struct Angles
    {
        float azimuth;   // in turns
        float elevation; // from 0, the lower bound, to 1, the upper one
    };

    struct Direction
    {
        float x = 0, y = 0, z = 0;
    };

    /** What the shading works out for a light before it renders. */
    struct Terms
    {
        float intensity = 0, red = 0, green = 0, blue = 0;
    };

    SxLight() { cachedDirection = getDirection(); }
    SxLight (Angles direction, SxRgbaPixel colour);
    SxLight (const SxLight& other);
    SxLight& operator= (const SxLight&) = default;
    virtual ~SxLight() = default;

    /** The unit vector towards the light. */
    Direction getDirection() const;

    virtual void saveToPropertySet (SxPropertySet& parent, const String& key) const;

    /** Leaves the light as it is when the key holds none. */
    virtual void loadFromPropertySet (const SxPropertySet& parent, const String& key);

    int lightType = 0; // 0 directional, 1 spot
    Angles lightDirection { -0.375f, 0.5f };
    SxRgbaPixel lightColor { 127, 255, 255, 255 };
    float lightStrength = 0.5f;
    SxRgbaPixel shadowColor { 255, 0, 0, 0 };
    float shadowStrength = 0.6f, shadowHeight = 10, shadowRadius = 10;
    float featherDistance = 0.375f;
    Direction cachedDirection; // as it was when the light was built or loaded
    Terms terms;               // never saved
    bool selected = false;
    float lightElevationLowerModifier = 0, lightElevationUpperModifier = 1; // in quarter turns
};
