#pragma once

#include "dormant/shading/relief/HeightPlanes.h"

/** The surface of a relief. It borrows its pictures and its plane, and is prepared before it is lit, again after a
    change of the glossiness. */
class SxMaterial
{
public:
    virtual ~SxMaterial() = default;

    /** The plane may be null. */
    void prepare (const SxFloatPlane* heightPlane, bool textureAtFullStrength);

    /** How far the bump texture lowers that pixel of a picture of that size. */
    float textureHeightAt (float x, float y, float width, float height) const;

    /** For the cosine between the normal and a light; 0 where the surface faces away. */
    float highlightFor (float cosine) const;

    float specularStrength = 0.15f, glossiness = 0.75f;
    float refraction = 0;

    const SxImageRgbaBytes* colourTexture = nullptr;
    float colourTextureMix = 0.2f;
    const SxImageRgbaBytes* reflectionImage = nullptr;
    float reflection = 0;

    const SxImageAlphaByte* bumpTexture = nullptr;
    float textureDepth = 0.3f;
    bool textureTiled = false; // else stretched
    float textureScale = 0.5f; // of a tiled one, like the offset
    SxPoint textureOffset;
    float bulge = 0; // how far the heights distort it

    // Set by prepare
    const SxFloatPlane* heightPlane = nullptr;
    bool textureAtFullStrength = false;
    float pixelScale = 1, specularScale = 0, specularExponent = 1;
};
