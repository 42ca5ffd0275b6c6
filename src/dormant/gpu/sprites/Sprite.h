#pragma once

#include "dormant/gpu/maths/Vectors.h"
#include "dormant/gpu/sprites/SpriteSheet.h"

class SpriteRenderer;
class SpriteSheetList;

/** Where a program takes the values of a dab, by their names; -1, or no entry, for those that it does not take. */
class SpriteLocationMap : public std::map<std::string, int, std::less<>>
{
public:
    int get (std::string_view name) const
    {
        const auto found = find (name);
        return found != end() ? found->second : -1;
    }
};

/** One dab of a brush: a quad with the picture of a sheet's entry, placed in the pixels of the target, turned, tinted
    and faded. */
class Sprite
{
public:
    /** Of the stored form. */
    static constexpr int currentVersion = 258;

    virtual ~Sprite() = default;

    virtual String className() const { return "Sprite"; }

    /** Position and size. */
    virtual void scale (float factor);

    void setPivotOffset (float x, float y) { pivotOffset = { x, y }; }
    void setPosition (float x, float y) { position = { x, y }; }
    void setAngle (float radians) { angle = radians; }
    void setQuadOrigin (float x, float y) { quadOrigin = { x, y }; }
    void setSize (float width, float height) { size = { width, height }; }
    void setOpacity (float newOpacity) { opacity = newOpacity; }
    void setSheetEntry (const SpriteSheet&, int entry);

    virtual void setCanvasStrength (float strength) { canvasShare = strength; }
    virtual float canvasStrength() const { return canvasShare; }
    virtual void setAnchor (const SxPoint& point) { anchor = point; }
    virtual void setOptions (float first, float depthStrength, float continuation)
    {
        options = { first, depthStrength, continuation };
    }

    /** The third colour is not stored; a dab that was read needs setSheetEntry before it is drawn. */
    virtual void write (OutputStream&, int version) const;
    virtual void read (InputStream&, int version);

    /** Of the turned quad, without regard to pivotOffset and quadOrigin. */
    SxRect getPixelBounds() const;

    /** In the quad's own space. */
    vecmath::Vec2 getRotationCentre() const { return size * 0.5f + pivotOffset; }

    /** With the renderer's current program. Without a list the bound texture stays. */
    void draw (SpriteRenderer&, SpriteSheetList*, SpriteLocationMap&, const SxPoint& offset);

    vecmath::Vec2 pivotOffset; // of the rotation's centre from that of the quad
    vecmath::Vec2 position;    // of the quad's own origin
    float angle = 0;
    vecmath::Vec2 quadOrigin; // its top left corner in its own space
    vecmath::Vec2 size;
    SxRgbaPixel colour1 { 255, 0, 0, 0 }, colour2 { 255, 0, 0, 0 }, colour3 { 255, 0, 0, 0 };
    float opacity = 1;
    SxPoint anchor; // kept for the owner
    vecmath::Vec3 options;
    QuadTexCoords texCoords {};
    int sheetIndex = 0, entryIndex = 0;

private:
    float canvasShare = 0;
};

/** A dab that also names two entries of a renderer's fade sheet. */
class Sprite3Color : public Sprite
{
public:
    String className() const override { return "Sprite3Color"; }
    void write (OutputStream&, int version) const override;
    void read (InputStream&, int version) override;

    virtual void setFadeIndex1 (int entry) { fadeEntries[0] = entry; }
    virtual void setFadeIndex2 (int entry) { fadeEntries[1] = entry; }
    virtual int fadeIndex1() const { return fadeEntries[0]; }
    virtual int fadeIndex2() const { return fadeEntries[1]; }

private:
    int fadeEntries[2] = {};
};

/** Borrowed dabs, in the order in which they are drawn. */
using Sprites = std::vector<Sprite*>;

/** Red, green, blue and alpha from 0 to 1, as shaders take them. */
inline std::array<float, 4> toShaderColour (SxRgbaPixel c)
{
    return { c.red / 255.0f, c.green / 255.0f, c.blue / 255.0f, c.alpha / 255.0f };
}
