#pragma once

#include "framework/image/SxSmartPtr.h"

struct SxPoint;
struct SxRect;
class SxImageRgbaBytes;

/** One channel as row-major floats from 0 to 1; somebody else owns them. */
struct SxFloatPlaneView
{
    const float* values = nullptr;
    int width = 0;
    int height = 0;
};

/** One byte for each pixel: masks, selections, height fields, grey pictures. Rectangles and resampling modes are those
   of SxImageRgbaBytes. */
class SxImageAlphaByte : public SxSmartPtr
{
public:
    uint8* pixels = nullptr;
    int width = 0;
    int height = 0;

    SxImageAlphaByte() = default;
    SxImageAlphaByte (int width, int height); // all 0
    explicit SxImageAlphaByte (const Image&);
    ~SxImageAlphaByte() override;

    static SxRef<SxImageAlphaByte> createCopy (const SxImageAlphaByte* source);

    bool contains (int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    size_t getNumPixels() const { return (size_t) width * (size_t) height; }
    uint8* getRowPointer (int y) { return pixels + (size_t) y * (size_t) width; }
    const uint8* getRowPointer (int y) const { return pixels + (size_t) y * (size_t) width; }
    void setRow (const uint8* source, int y);
    void getRow (uint8* dest, int y) const;

    // Copies and resampling
    void copyFrom (const SxImageAlphaByte& source);
    void copyFromAt (const SxImageAlphaByte& source, const SxRect& sourceRect, const SxPoint& point);
    void drawFrom (const SxImageAlphaByte& source, const SxRect& sourceRect, const SxRect& destRect, int mode);
    void resizeInPlace (int newWidth, int newHeight, int mode);
    uint8 sample (uint8& out, float x, float y, int mode) const;
    void assignGreyFromRgba (const SxImageRgbaBytes&); // takes the picture's size
    void setFromFloatPlane (const SxFloatPlaneView&);
    void rotateClockwise();
    void rotateCounterClockwise();
    void rotate180();

    // Edits and drawing
    void invert (const SxRect* rect = nullptr);
    void fillRect (const SxRect& rect, uint8 value);
    void drawLine (const SxPoint& p0, const SxPoint& p1, uint8 value);
    void drawThickLine (const SxPoint& p0, const SxPoint& p1, uint8 value, float lineWidth);
    void drawFramedRectangle (const SxRect& rect, int fillGrey, int outlineGrey, float cornerSize, float lineThickness);
    SxRect getBoundsAboveThreshold (uint8 threshold) const;

    // As for the colour pictures. The rectangle limits what is written, not what is read.
    static void boxBlurInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius,
                             const SxRect* rect = nullptr);
    static void unsharpMask (const SxImageAlphaByte& source, SxImageAlphaByte& dest, double radius, double amount);

    void toJuceImage (Image& out) const; // opaque greys

    virtual void saveToProperty (PropertySet& set, const String& key, bool raw) const;
    static SxRef<SxImageAlphaByte> createFromProperty (const PropertySet& set, const String& key, bool raw);

private:
    void allocate (int newWidth, int newHeight);
    void takePixelsOf (SxImageAlphaByte& other);

    SxImageAlphaByte (const SxImageAlphaByte&) = delete;
    SxImageAlphaByte& operator= (const SxImageAlphaByte&) = delete;
};
