#pragma once

#include "dormant/effects/support/SxFloatPlane.h"
#include "dormant/gpu/sprites/SpriteRenderer.h"

class SxPropertySet;

struct BrushStrokePoint
{
    float x, y;
    float size;  // three quarters of what was asked for
    float angle; // of the direction field there
    float opacity;
};

struct BrushStroke
{
    std::vector<BrushStrokePoint> points;
    bool erase = false;
};

/** Paints a mask with dabs that are picked at random from a sheet and turned along a direction field. It keeps the
    strokes, so that the mask can be drawn again, also at another size. Nothing is painted without a sheet. */
class BrushMaskGenerator
{
public:
    /** @param directionField  angles, stretched over the mask; borrowed, and may be null */
    explicit BrushMaskGenerator (const SxFloatPlane* directionField);
    virtual ~BrushMaskGenerator() = default;

    void setDabSheet (std::unique_ptr<SpriteSheet>);

    /** @param dirtyRect  receives the part of the mask that was written */
    virtual void addDab (const SxPoint&, SxImageAlphaByte& mask, float size, float opacity, bool erase,
                         SxRect& dirtyRect);
    virtual void endStroke();
    virtual void clearStrokes() { strokes.clear(); }

    /** Draws the finished strokes anew, on a full or an empty mask, with the same pictures and sizes each time. */
    virtual void renderMask (SxImageAlphaByte& mask, bool fillWhite);

    /** The modes are those of SxPoint::scaleForFit. Returns the number of strokes. */
    virtual int rescaleStrokes (const SxPoint& newSize, const SxPoint& oldSize, int fitMode);

    // The keys are fixed: a set holds the strokes of one generator.
    virtual void save (SxPropertySet&, const String& unusedKey = {}) const;
    virtual void load (const SxPropertySet&, const String& unusedKey = {});

    const std::vector<BrushStroke>& getStrokes() const { return strokes; }

private:
    void beginCanvas (const SxImageAlphaByte& start);
    float getDirection (float x, float y, const SxImageAlphaByte& mask) const;
    SxRect paint (const BrushStroke&);
    void copyCoverage (SxImageAlphaByte& mask, const SxRect&) const;

    std::vector<BrushStroke> strokes;
    BrushStroke currentStroke;
    const SxFloatPlane* directionField;
    std::unique_ptr<SpriteSheet> dabSheet;
    std::unique_ptr<SpriteRenderer> renderer; // its sequence stays open on the canvas
    SxRef<SxImageRgbaBytes> canvas;
    Random random { 0 };
};
