#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/image/SxSmartPtr.h"

struct SxPoint;
struct SxRect;
class SxImageAlphaByte;

/** A colour picture: rows from top to bottom without gaps, pixel (x, y) at x + y * width. It owns its pixels or works
   on a caller's buffer. One thread at a time.

    Rectangles include their right and bottom edges, fractions are cut off, and an optional rectangle that is left out
    means the whole picture. Resampling modes are those of ResampleMode. */
class SxImageRgbaBytes : public SxSmartPtr
{
public:
    SxRgbaPixel* pixels = nullptr;
    int width = 0;
    int height = 0;
    bool ownsPixels = false;
    bool swappedOut = false; // the swap file holds these pixels
    String id;               // names the swap file; empty: never has one

    SxImageRgbaBytes();
    SxImageRgbaBytes (int width, int height);               // transparent black
    SxImageRgbaBytes (int width, int height, void* pixels); // works in the caller's buffer
    explicit SxImageRgbaBytes (const Image&);
    SxImageRgbaBytes (const SxImageRgbaBytes&);
    explicit SxImageRgbaBytes (const SxImageRgbaBytes* source);
    ~SxImageRgbaBytes() override;

    static SxRef<SxImageRgbaBytes> createCopy (const SxImageRgbaBytes* source);

    // Pixels, rows and columns
    bool contains (int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    size_t getNumPixels() const { return (size_t) width * (size_t) height; }
    SxRgbaPixel getPixel (int x, int y) const; // transparent black outside
    void readPixelIfInside (SxRgbaPixel& out, int x, int y) const;
    void setPixel (SxRgbaPixel value, int x, int y) { getRowPointer (y)[x] = value; } // unchecked
    SxRgbaPixel* getRowPointer (int y) { return pixels + (size_t) y * (size_t) width; }
    const SxRgbaPixel* getRowPointer (int y) const { return pixels + (size_t) y * (size_t) width; }
    int getLineStride() const { return width * 4; }
    juce::Rectangle<float> getBoundsFloat() const { return { (float) width, (float) height }; }
    void getPixelBytes (uint8 out[4], int x, int y) const;
    void setPixelFromPointer (const SxRgbaPixel* value, int x, int y) { setPixel (*value, x, y); }
    void setRow (const void* source, int y);
    void getRow (void* dest, int y) const;
    void getColumn (void* dest, int x) const;
    void setColumn (const void* source, int x);
    void getColumnCopy (void* dest, int x) const { getColumn (dest, x); }
    void setColumnCopy (const void* source, int x) { setColumn (source, x); }
    bool equals (const SxImageRgbaBytes& other) const;

    // Whole and partial copies, clipped to both pictures
    void copyPixelsFrom (const SxImageRgbaBytes& source);
    void copyRegionFrom (const SxImageRgbaBytes& source, const SxRect& sourceRect, const SxPoint& point);
    void copyFromAlpha (const SxImageAlphaByte& source); // opaque greys

    // Sampling and resampling
    SxRgbaPixel sample (float x, float y, int mode) const;
    void resampleFrom (const SxImageRgbaBytes& source, const SxRect& sourceRect, const SxRect& destRect, int mode);
    void resize (int newWidth, int newHeight, int mode);
    void resizeToCover (const SxRect& target, int mode);
    void shrinkToFit (const SxRect& box);
    void shrinkToBox (const SxRect& box);
    SxRef<SxImageRgbaBytes> rotatedClockwise() const;
    SxRef<SxImageRgbaBytes> rotatedCounterClockwise() const;
    SxRef<SxImageRgbaBytes> rotated180() const;
    void flip (bool horizontal);
    void fillWithTiles (const SxImageRgbaBytes& source, float scale);

    // Alpha and mixing; amounts from 0 to 1
    void flattenOntoColour (SxRgbaPixel colour);
    void multiplyAlphaBy (const SxImageRgbaBytes& other, const SxRect* rect = nullptr);
    void multiplyAlphaByMask (const SxImageAlphaByte& mask);
    void mixWith (const SxImageRgbaBytes& other, float amount, const SxRect* rect = nullptr);
    void mixWithThroughMask (const SxImageRgbaBytes& other, const SxImageAlphaByte& mask, float amount);
    void fadeAlpha (float amount, const SxRect* rect = nullptr);
    void raiseAlpha (float amount);
    void blendTowardColour (SxRgbaPixel colour, float amount);
    void invertColours();

    // Each pixel becomes the mean of the square around it, whose half side is the radius; below 1 a copy. Sharpening
    // takes a source of the picture's own size. Source and destination may be the same.
    static void boxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius);
    void unsharpMaskFast (const SxImageRgbaBytes& source, double radius, double amount);

    // Premultiplication and channel order
    void premultiply();
    void unpremultiply();
    void unpremultiplySwappingRedBlue();
    void convertArgbToRgbaOrder();
    void convertRgbaToArgbOrder();
    void extractChannel (SxImageAlphaByte& dest, int channel) const; // 0 alpha, 1 red, 2 green, 3 blue
    void insertChannel (const SxImageAlphaByte& source, int channel);

    // Filling and drawing, without blending
    void clear();
    void fill (SxRgbaPixel value);
    void fillRect (const SxRect& rect, SxRgbaPixel value);
    void clearRect (const SxRect& rect);
    void drawLine (const SxPoint& p0, const SxPoint& p1, SxRgbaPixel value);
    void fillCircle (const SxPoint& centre, float radius, SxRgbaPixel value);
    void drawCircle (const SxPoint& centre, float radius, SxRgbaPixel value);
    void drawFramedRectangle (const SxRect& rect, SxRgbaPixel fill, SxRgbaPixel outline, float cornerSize,
                              float lineThickness);

    // Measurements
    SxRect getOpaqueBounds (int threshold) const;
    float getDirectionAt (float x, float y) const;

    // To and from toolkit images
    void toJuceImage (Image& out) const;
    void convertToJuceImageInPlace (Image& out); // the picture's memory then holds the toolkit's pixels
    void writeToJuceImage (Image& image, SxRect rect, bool notify) const;
    void readFromJuceImage (const Image& image, SxRect rect);
    static SxRef<SxImageRgbaBytes> createFromImageData (const void* data, int length, InputStream* stream = nullptr);

    // Stored forms
    virtual void saveToProperty (PropertySet& set, const String& key, bool raw) const;
    static SxRef<SxImageRgbaBytes> createFromProperty (const PropertySet& set, const String& key, bool raw);
    bool writeImageChunk (OutputStream&) const;
    static SxRef<SxImageRgbaBytes> readImageChunk (InputStream&);

    // Swap files and raw files in the product's folder
    bool swapOut (bool force, bool freePixels);
    bool swapIn (bool deleteFile);
    void freeSwappedPixels();
    bool saveRawToAppDataFile (const String& name) const;
    bool loadRawFromAppDataFile (const String& name, bool deleteFile);

private:
    void allocate (int newWidth, int newHeight);
    void freePixels();
    void takePixelsOf (SxImageRgbaBytes& other);

    SxImageRgbaBytes& operator= (const SxImageRgbaBytes&) = delete;
};

/** Deletes a raw file in the product's folder. */
void deleteAppDataFile (const String& name);
