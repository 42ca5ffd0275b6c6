#pragma once

#include "framework/image/SxSmartPtr.h"

struct SxPoint;
struct SxRect;
class SxImageRgbaBytes;

// Records of the effect library
class SxBevelCallback;
class SxBrush;
class SxShortPlane;
class SxStroke;
struct TensorField;

// Records of shading and strokes
class SxSegment;

// Records of the GPU pipelines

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

    //==================================================================================================================
    // The effect library. These bodies lie in src/dormant: whoever calls one links the folder that its group names.
    //
    // Sizes, rectangles and amounts are as for the colour pictures.

    // Dabs (effects/records)
    void paintDab (const SxImageAlphaByte* mask, const SxPoint& point, uint8 strength, SxBrush& brush, float scale);
    void eraseDab (const SxImageAlphaByte* mask, const SxPoint& point, SxBrush& brush, float strength);
    void drawStrokes (const std::vector<SxStroke>& strokes); // one dab at each point

    // Blurs and medians (effects/blur, effects/neighbourhood)
    static void fractionalBoxBlurInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest,
                                       float radius); // continuous below 3
    static void smoothBoxBlurInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest,
                                   float radius); // continuous at every radius
    void gaussianBlur (double size);              // the weights end at 1.35 * size + 1
    void medianFilterThreaded (int radius);

    // Tone (effects/tone)
    void adjustBrightnessContrast (const SxImageAlphaByte& source, float brightness, float contrast);
    void applyGamma (float gamma);
    void applyLevels (int black, int white, float gammaControl, float strength,
                      const SxRect* rect = nullptr); // 0 stays
    void posterise (int levels);
    void sharpenFractionalRadius (const SxImageAlphaByte& source, float amount, float radius);
    void setFromWeightedGrey (const SxImageRgbaBytes& source, float redWeight, float greenWeight, float blueWeight,
                              const SxRect* rect = nullptr);

    // Mixing and thresholds (effects/masks)
    explicit SxImageAlphaByte (const SxImageRgbaBytes&); // the mean of red, green and blue
    void mixWith (const SxImageAlphaByte& other, float amount);
    void multiplyByMask (const SxImageAlphaByte& other, const SxRect* rect = nullptr);
    void lightenBy (const SxImageAlphaByte& base, const SxImageAlphaByte& source, float strength);
    void fade (float amount);
    void otsuThreshold();                                // the darker class becomes 255
    void thresholdBand (int low, int high, uint8 value); // high is left out; 255 - value outside
    void ditherFalloff (int low, int high);
    void adaptiveThresholdInto (SxImageAlphaByte& dest, float radius, float tolerance) const;
    void localMeanRatio (SxImageAlphaByte& dest, float radius, float gamma) const;

    // Edges and line drawings (effects/masks)
    void sobelEdgesInto (SxImageAlphaByte& dest) const;
    void buildEdgeMask (SxImageAlphaByte& dest, float gain, float detail, float band, bool keepPolarity,
                        float scale); // smooths this
    void buildEdgeMaskAtSize (float gain, float detail, float workingSize);
    void scaledEdgeMaskInto (SxImageAlphaByte& dest, float gain, float workingSize) const;
    static void differenceOfGaussiansInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius);
    static void localContrastInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float surroundRadius,
                                   float detail, float whiteShare);
    static void localContrastPresetInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float surroundRadius);
    void susanEdgeLines(); // black on white
    void thinToSkeleton(); // of the bytes from 200 up

    // Ramps at the outline of a shape (effects/masks). The profile, which may be null, reshapes them.
    static void discFilterInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius, bool keepPolarity,
                                SxBevelCallback* profile);
    static void outerDiscFilterInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius,
                                     bool keepPolarity, SxBevelCallback* profile);
    static void growInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius, SxBevelCallback* profile);
    static void distanceProfileInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius, bool invert,
                                     SxBevelCallback* profile, int threshold);

    // Grain, in which 127 means no change, and textures (effects/textures)
    void generateGrain (float size, float scale, int seed);
    void fillGrain (float size, float scale, int seed, const SxPoint& offset);
    void fillGrainOctaves (float size, float scale, int octaves, float gain, int seed);
    void fillValueNoise (float size, float scale, int seed); // grain of four octaves
    void fillFractalNoise (int seed, float divisor, float period, float octaves, float divisorFactor);
    void applyGrain (const SxImageAlphaByte* grain, float size, float scale, int seed, float strength);
    static void scatterInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius, int seed);
    void scatterPixels (float radius, int seed);
    void applyFibreToneCurve();
    void applyFibres (const String& packGroup, float contrast);
    static void erodeEdgesWithNoise (const SxImageAlphaByte& reference, SxImageAlphaByte& target, int cellSize,
                                     int seed, double depth);

    // Regions of bytes at or above a threshold, joined over four neighbours (effects/regions)
    void fillPolygon (std::vector<SxPoint>& points, float value); // a value up to 1 is a share of 255
    void labelRegions (SxShortPlane* labels, std::vector<SxRect>& bounds, std::vector<SxPoint>& seeds, uint8 threshold,
                       bool flood, const SxRect* limit = nullptr) const;
    void floodLabel (SxShortPlane& labels, uint8 threshold, SxRect& bounds, int x, int y, uint16 label) const;
    static void floodGradedInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int threshold, SxRect& bounds,
                                 int x, int y);
    bool binariseIfFewRegions (int mostRegions);

    // Through CImg (effects/cimg)
    void gradientMagnitudeCImg (float sigma, float power, bool normalise);
    void watershedSmoothCImg (float threshold, float sigma);
    void anisotropicSmoothCImg (float tensorBlur, float contrastRadius, bool prefilter, int preset, int passes);
    void anisotropicSmoothSharpenCImg (float tensorBlur, bool equalise);
    void anisotropicSmoothPassesCImg (float tensorBlur, float preBlur, int passes);
    void tensorDiffusion (float strength, const TensorField* tensors = nullptr);

    //==================================================================================================================
    // Shading and strokes (dormant/shading)

    // Bump maps (shading/relief). Angles are degrees; a flat surface is shaded 128.
    void tileTexture (const SxImageAlphaByte& source, float scale, const SxPoint& offset);
    void renderBumpShading (const SxImageAlphaByte& bump, float scale, float azimuth, float elevation, float depth,
                            const SxRect* rect = nullptr);

    // Shadows (shading/shadows)
    void copyAlphaOf (const SxImageRgbaBytes& image); // takes the picture's size

    // Paper (shading/paper). The repeated texture darkens the mask. Lines are bright, and the limit may be null.
    void applyPaperTexture (const SxImageAlphaByte& texture, float scale, float gain, bool linear, float strength);
    void buildContrastLineMask (SxImageAlphaByte& dest, const SxImageAlphaByte* limit, float radius, float level,
                                float strength, float blurRadius, float gamma) const;

    // Appends straight runs of bright bytes that start on a grid and reach 0.7 of the two sizes (shading/strokes)
    void findLineSegments (std::vector<SxSegment>& segments, float shortest, float longest, float gridStep,
                           float neighbourStep) const;

    // End of shading and strokes

    //==================================================================================================================
    // GPU pipelines (dormant/gpu)

    // As for the colour pictures
    void gaussianBlurOnGpu (float sigma, bool alphaAware);
    void fractalNoiseOnGpu (float scale, float persistence, float seed); // replaces the bytes
    void diffuseOnGpu (float radius, int passes, float seed);
    void neighbourhoodPassesOnGpu (int passes);
    void repeatedPassesOnGpu (int passes);
    void edgeJitterOnGpu (const SxImageAlphaByte& edges, float radius, float edgeDifference, float seed, int passes);
    void edgeDiffuseOnGpu (const SxImageAlphaByte& edges, float radius, float seed, int passes);

    // Rough outlines: the blurred mask is cut where it passes the noise
    void noiseMapRoughenOnGpu (const SxImageAlphaByte& noise, float seed, float blur, bool hardEdge);
    void dualNoiseMapRoughenOnGpu (const SxImageAlphaByte& noise, const SxImageAlphaByte& secondNoise, float seed,
                                   float blur, float secondBlur);

    // Noise for them, made on the CPU; the features grow with size / 15 * scale
    void generateRoughenImage (float size, float scale, int seed);
    void roughenRows (float size, float scale, int seed, int firstRow, int endRow);

    // Dark lines that follow the picture's structure become 255, the rest 0
    void flowLineDrawing (float smoothing, float thresholdRadius, float tensorBlur);

    // End of the GPU pipelines

private:
    void allocate (int newWidth, int newHeight);
    void takePixelsOf (SxImageAlphaByte& other);

    SxImageAlphaByte (const SxImageAlphaByte&) = delete;
    SxImageAlphaByte& operator= (const SxImageAlphaByte&) = delete;
};
