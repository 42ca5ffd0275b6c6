#pragma once

#include "dormant/effects/records/SxLight.h"
#include "dormant/shading/relief/SxMaterial.h"
#include "framework/core/SxRect.h"

/** The plain values of an SxShading, which its copies take over. */
struct SxShadingSettings
{
    SxRgbaPixel ambientLight { 127, 255, 255, 255 };
    float caustic = 0;
    float highlightWidth = 0.25f; // this and the next are only kept
    bool edgeIlliminate = false;
    bool illuminateAsTranslucent = false; // light adds to the alpha

    // Not saved
    float reliefDepth = 1;
    SxRgbaPixel fixedColour { 255, 255, 255, 255 };
    bool useFixedColour = false; // in place of the picture's

    // Set by prepare
    float pixelScale = 1;
    SxPoint imageSize;
    float normalSteepness = 0.02f; // twice the z of a normal whose x and y are differences over two pixels
};

/** The lights over a relief, and how they light a picture and shade it. It is prepared before it lights, again after
    any change and after it has been copied. Several threads may render with one. */
class SxShading : public SxShadingSettings
{
public:
    SxShading(); // with one light, which is selected
    SxShading (const SxShading& other)
        : SxShadingSettings()
    {
        *this = other;
    }
    SxShading& operator= (const SxShading&);
    virtual ~SxShading() = default;

    void clearLights() { lights.clear(); }

    virtual void save (SxPropertySet& parent, const String& key) const;

    /** Changes nothing when the key holds none. */
    virtual void load (const SxPropertySet& parent, const String& key);

    // Lighting. Normals have unit length.

    /** With normalise, a flat surface keeps its brightness. */
    void prepare (const SxImageRgbaBytes& image, const SxMaterial&, bool normalise);

    /** The source, which may be null or the destination, is what refraction shows. Heights and mask cover the
        destination. */
    void render (const SxImageRgbaBytes* source, SxImageRgbaBytes& destination, const SxImageAlphaByte* mask,
                 const SxFloatPlane& heights, const SxMaterial&, float opacity, const SxRect* rect = nullptr) const;

    void shadePixel (const SxImageRgbaBytes* source, SxRgbaPixel& colour, const float normal[3], const SxMaterial&,
                     float weight, float height, float x, float y) const;

    /** Ambient and diffuse light alone. */
    void lightFlatPixel (SxRgbaPixel&, const float normal[3]) const;

    // The same in two steps, for one light; and a grey preview under a fixed one. They clip the rectangle they get.
    void computeLightPlanes (SxFloatPlane& diffuse, SxFloatPlane& specular, const SxFloatPlane& heights,
                             const SxMaterial&, int lightIndex, SxRect& rect) const;
    void applyLightPlanes (SxImageRgbaBytes&, const SxFloatPlane& diffuse, const SxFloatPlane& specular, int lightIndex,
                           float opacity, SxRect& rect) const;
    void renderPreviewMask (SxImageAlphaByte& out, const SxFloatPlane* heights, const SxMaterial&, SxRect& rect) const;

    // Shadows. With d the length of a height's shadow, as a vector towards the light; 0 for a light that is not there:
    void shiftByLightShadow (SxPoint& point, float height, float lightIndex) const; // d - point
    void shiftTowardShadow (SxPoint& point, float height, float lightIndex) const;  // point - d

    // The planes are stretched over the image; the mask may be null and has the image's size.

    /** Of a solid relief. Its body lies in dormant/gpu, which blurs. */
    void castReliefShadowsBlurred (SxImageRgbaBytes&, const SxImageAlphaByte* mask, const SxFloatPlane& heights,
                                   float strength) const;

    /** Of a thin sheet, which light passes under. */
    void castReliefShadowsTolerant (SxImageRgbaBytes&, const SxImageAlphaByte* mask, const SxFloatPlane& heights,
                                    float strength) const;

    /** Of two sheets of one size on the first, in the whole plane or in a rectangle of it. */
    void renderShadowPaper (SxImageRgbaBytes&, const SxImageAlphaByte* mask, const SxFloatPlane& heights,
                            const SxFloatPlane& secondHeights, float strength) const;
    void renderShadowPaperRows (SxImageRgbaBytes&, const SxImageAlphaByte* mask, const SxFloatPlane& heights,
                                const SxFloatPlane& secondHeights, float strength, const SxRect* planeRect) const;

    // Of a raised object on flat ground, behind the image. Silhouette and heights have the image's size.

    /** What the shadows of a region reach on the plane, into which it clips the region. */
    SxRect& castShadowBounds (SxRect& out, SxRect& region, const SxFloatPlane& heights, float scale,
                              float heightFactor) const;

    /** Without a silhouette the image's alpha is the object. Supersampling smooths shadows with little blur. */
    void renderCastShadows (SxImageRgbaBytes&, const SxImageAlphaByte* silhouette, const SxFloatPlane& heights,
                            const SxRect* rect, float scale, float heightFactor, bool supersample) const;
    void renderCastShadowsFromAlpha (SxImageRgbaBytes&, const SxFloatPlane& heights, const SxRect* rect, float scale,
                                     float heightFactor) const;

    std::vector<std::unique_ptr<SxLight>> lights;

    // Set by prepare
    SxLight::Terms ambientTerms;
    float brightnessNormaliser = 1;
};
