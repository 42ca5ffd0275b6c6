#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/image/SxSmartPtr.h"

struct SxPoint;
struct SxRect;
class SxImageAlphaByte;

/** Four floats in the order of SxRgbaPixel; what the three colours mean, and their range, is the user's business. */
struct SxRgbaFloatPixel
{
    float alpha = 0;
    float red = 0;
    float green = 0;
    float blue = 0;
};

/** A colour picture with four floats for each pixel, laid out as SxImageRgbaBytes. */
class SxImageRgbaFloat : public SxSmartPtr
{
public:
    SxRgbaFloatPixel* pixels = nullptr;
    int width = 0;
    int height = 0;
    bool ownsPixels = false;

    SxImageRgbaFloat() = default;
    SxImageRgbaFloat (int width, int height); // all 0
    SxImageRgbaFloat (const SxImageRgbaFloat&);
    ~SxImageRgbaFloat() override;

    static SxRef<SxImageRgbaFloat> createCopy (const SxImageRgbaFloat* source);

    bool contains (int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    size_t getNumPixels() const { return (size_t) width * (size_t) height; }
    SxRgbaFloatPixel getPixel (int x, int y) const; // all 0 outside
    void readPixelIfInside (SxRgbaFloatPixel& out, int x, int y) const;
    void setPixel (const SxRgbaFloatPixel& value, int x, int y) { getRowPointer (y)[x] = value; } // unchecked
    SxRgbaFloatPixel* getRowPointer (int y) { return pixels + (size_t) y * (size_t) width; }
    const SxRgbaFloatPixel* getRowPointer (int y) const { return pixels + (size_t) y * (size_t) width; }

    void clear();
    void copyPixelsFrom (const SxImageRgbaFloat& source); // all, or the common top left area
    void copyRegionFrom (const SxImageRgbaFloat& source, const SxRect& sourceRect, const SxPoint& point); // unchecked

    //==================================================================================================================
    // The effect library. These bodies lie in src/dormant: whoever calls one links the folder that its group names.

    // For pictures that hold L*a*b* (effects/masks)
    void lightnessToMask (SxImageAlphaByte& mask) const;
    void lightnessFromMask (const SxImageAlphaByte& mask);
    void selectLabDistance (SxImageAlphaByte& mask, const std::vector<SxRgbaPixel>& colours,
                            float distance) const; // adds

    //==================================================================================================================
    // Shading and strokes (dormant/shading)

    // End of shading and strokes

    //==================================================================================================================
    // GPU pipelines (dormant/gpu)

    // End of the GPU pipelines

private:
    SxImageRgbaFloat& operator= (const SxImageRgbaFloat&) = delete;
};
