#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/image/SxSmartPtr.h"

struct SxPoint;
struct SxRect;
class SxImageAlphaByte;
class SxImageRgbaFloat;

// Records of the effect library
class RegionForest;
class SxBrush;
class SxDisplacementField;
struct EdgeGradientPlanes;
struct TensorField;

// Records of shading and strokes
class SxStroke;

// Records of the GPU pipelines
class SxFloatPlane;
class SxImageRgbaFloat;
class SxShading;
struct SxRgbaFloatPixel;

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

    //==================================================================================================================
    // The effect library. These bodies lie in src/dormant: whoever calls one links the folder that its group names.
    //
    // Source and destination have one size and may be one picture. A rectangle limits what is written; null or unset
    // means everything. Amounts and strengths run from 0 to 1, and alpha stays unless the name or a note says
    // otherwise.

    // Dabs (effects/records). The mask, which may be null, limits them; a point's first attribute is its weight.
    void paintDab (const SxImageAlphaByte* mask, const SxPoint& point, SxRgbaPixel colour, SxBrush& brush, float scale);
    void cloneDab (const SxImageRgbaBytes& source, const SxImageAlphaByte* mask, const SxPoint& point, SxBrush& brush,
                   const SxRect* clip, float scale);
    void eraseDab (const SxImageAlphaByte* mask, const SxPoint& point, SxBrush& brush);

    // Blurs of all four channels (effects/blur)
    static void alphaWeightedBoxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius);
    static void fractionalBoxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest,
                                       float radius); // continuous below 3
    static void smoothBoxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest,
                                   float radius); // continuous at every radius
    static void stackBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest,
                               float radius); // triangle weights
    static void motionBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float length,
                                float angleRadians, bool twoSided);

    // Medians and oil paint (effects/neighbourhood)
    void medianFilterThreaded (int radius); // alpha too
    static void medianFilterHistogramInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest,
                                           float radius); // the source's alpha
    static void medianFilterKeepAlphaInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest,
                                           float radius); // the destination's alpha
    void oilPaint (float size);
    void applyWeightedMask (const SxImageAlphaByte& brushMask, float size); // oil paint in the mask's shape

    // Tone (effects/tone). Brightness and contrast run from -1 to 1; a gamma control of 0.5 changes nothing.
    void applyGamma (float gamma);
    void applyLevels (int black, int white, float gammaControl, float strength, const SxRect* rect = nullptr);
    void posterise (int levels);
    void adjustBrightnessContrastPerPixel (float brightness, float contrast);
    void applyToneCurves (const SxImageRgbaBytes& source, float brightness, float contrast, SxRgbaPixel tint,
                          float tintAmount, float hueShift);
    void applyRandomToneCurves (const SxImageRgbaBytes& source, int seed, float redStrength, float greenStrength,
                                float blueStrength);
    void mixTowardsWeightedGrey (const SxImageRgbaBytes& source, float redWeight, float greenWeight, float blueWeight,
                                 float amount, const SxRect* rect = nullptr);
    void sharpenFractionalRadius (const SxImageRgbaBytes& source, float amount, float radius);
    void balanceToneFrom (const SxImageRgbaBytes& source, float shadowStrength, float highlightStrength,
                          float saturationFactor);
    void balanceToneSharpened (const SxImageRgbaBytes& source, float shadowStrength, float highlightStrength,
                               float sharpenAmount, float colourAmount);
    void softenHighlightsFrom (const SxImageRgbaBytes& source, float saturationFactor);
    void liftShadowsFrom (const SxImageRgbaBytes& source, float strength);

    // Local histogram equalisation (effects/equalise). It writes this picture's colours from the input's.
    void equalizeHistogramLocal (const SxImageRgbaBytes& input, float windowSize, float equalisation, float precision,
                                 float smoothing, float strength);
    void equalizeHistogramLocalDefault();

    // L*a*b* (effects/colour): floats as they are; bytes as L* * 2.55, a* + 128, b* + 128
    void toLabFloatInto (SxImageRgbaFloat& lab) const;
    void toLabBytesInto (SxImageRgbaBytes& lab) const;
    void fromLabFloat (const SxImageRgbaFloat& lab);
    void fromLabBytes (const SxImageRgbaBytes& lab);
    void colourDistanceMapInto (SxImageRgbaBytes& dest, float blurRadius) const; // from the mean colour

    // Hues and tints (effects/colour). A hue shift of 1 is 100 of the circle's 256 steps.
    void shiftHue (float shift);
    static void rotateHueInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float shift);
    void tintByLightness (SxRgbaPixel colour, float amount, const SxRect* rect = nullptr);
    void tintByMask (const SxImageAlphaByte& mask, SxRgbaPixel colour);
    void screenTint (SxRgbaPixel colour, float amount);
    void duotone (SxRgbaPixel dark, SxRgbaPixel light);
    void applyGradientMap (const std::vector<SxRgbaPixel>& fiveColours); // alpha too
    void applySharpenedGradientMap (const std::vector<SxRgbaPixel>& fiveColours);

    // Palettes (effects/colour). Replacing takes the entries' alpha too; an empty list changes nothing.
    void replaceColours (std::vector<SxRgbaPixel>& palette, bool sortPalette);
    void replaceColoursThreaded (std::vector<SxRgbaPixel>& palette, bool sortPalette);
    void mapToPaletteRamp (const std::vector<SxRgbaPixel>& palette);
    void snapHues (const std::vector<int>& huesInDegrees);
    void snapHuesToPalette (const std::vector<SxRgbaPixel>& palette);
    void drawColourSwatches (const std::vector<SxRgbaPixel>& palette);
    void drawColourGrid (const std::vector<SxRgbaPixel>& palette);

    // Selections (effects/masks). Those marked "adds" leave the other bytes alone; the rest write 255 - value there.
    void selectColourRange (SxImageAlphaByte& mask, SxRgbaPixel colour, int tolerance, uint8 value) const;
    void selectHueRange (SxImageAlphaByte& mask, int hueDegrees, int toleranceDegrees, uint8 value) const; // adds
    void selectLabDistance (SxImageAlphaByte& mask, const std::vector<SxRgbaPixel>& colours,
                            float distance) const; // adds
    void selectHueOfColours (SxImageAlphaByte& mask, const std::vector<SxRgbaPixel>& colours, int toleranceDegrees,
                             int brightnessLimit, uint8 value) const;
    void toneRangeMaskInto (SxImageAlphaByte& mask, int low, int high, int feather) const;
    void toneRangeMaskUpperInto (SxImageAlphaByte& mask, int low, int high, int feather) const; // soft above only

    // Edges and line drawings (effects/masks)
    void sobelEdgesInto (SxImageRgbaBytes& dest) const;
    void adaptiveThresholdInto (SxImageRgbaBytes& dest, float radius, float tolerance) const;
    static void localContrastInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float surroundRadius,
                                   float detail, float whiteShare);
    static void localContrastMaskInto (const SxImageRgbaBytes& source, SxImageAlphaByte& dest, float surroundRadius,
                                       float detail, float whiteShare);

    // Blends into this picture (effects/blend)
    void darkenBy (const SxImageRgbaBytes& base, const SxImageRgbaBytes& other, float amount);
    void multiplyThroughMask (const SxImageRgbaBytes& source, const SxImageAlphaByte& mask, float strength);
    void multiplySquaredThroughMask (const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                     const SxImageAlphaByte& mask, float strength, const SxRect* rect = nullptr);
    void blendOverlayByGreyDistance (const SxImageRgbaBytes& base, const SxImageRgbaBytes& source, float strength,
                                     int referenceLevel);
    void blendGreyLinearLightThroughMask (const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                          const SxImageAlphaByte& mask, float strength);
    void softLightInto (const SxImageRgbaBytes& base, const SxImageRgbaBytes& blend); // three times; the blend's alpha
    void softLightColourByMaskInto (const SxImageRgbaBytes& source, const SxImageAlphaByte& mask, SxRgbaPixel colour);
    void softLightDuotoneMix (SxImageRgbaBytes& base, float baseWeight, SxRgbaPixel colour,
                              float colourAmount); // changes both
    void applySoftGlowDuotone (SxRgbaPixel colour, float colourAmount, float blurRadius, float glowAmount, float punch);
    void addGlow (SxRgbaPixel colour, float threshold, float radius, float opacity);
    void blendFourByMask (const SxImageRgbaBytes& at255, const SxImageRgbaBytes& at128, const SxImageRgbaBytes& at64,
                          const SxImageAlphaByte& mask); // this one shows at 0
    void drawImageAt (const SxImageRgbaBytes& source, int drawnWidth, int drawnHeight, float left, float top);
    void drawMaskAt (const SxImageAlphaByte& mask, SxRgbaPixel colour, int drawnWidth, int drawnHeight, float left,
                     float top);

    // Grain and textures (effects/textures). A grain size of 15 is the usual one; without a grain mask one is made.
    void addColourGrain (float size, float scale, int seed, float strength);
    void applyGrain (const SxImageAlphaByte* grain, float size, float scale, int seed, float strength,
                     const SxRect* rect = nullptr);
    static void scatterInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius, int seed);
    void scatterPixels (float radius, int seed);
    static void displaceByTexture (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest,
                                   const SxImageAlphaByte& texture, float textureScale, float strength);
    static void applyCanvasTexture (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float amount);
    void applyDisplacementField (const SxImageRgbaBytes& source, const SxDisplacementField& field, float strength,
                                 const SxRect* rect = nullptr);

    // Regions (effects/regions). A larger k gives larger regions.
    void floodSelectSoft (SxImageAlphaByte& mask, const SxPoint& seed, int redTolerance, int greenTolerance,
                          int blueTolerance, int alphaTolerance) const;
    RegionForest segmentRegions (float sigma, float k, float minimumSize) const;
    void fillRegionsWithMeanColour (float sigma, float k, float minimumSize);
    void fillRegionsFromPalette (float sigma, float k, float minimumSize, const std::vector<SxRgbaPixel>& palette);
    void regionsByWatershed (float sigma);

    // Gradients around 128 (effects/mosaic). Axis 0 is x.
    void separableDerivative (SxImageRgbaBytes& dest, int axis, float sigma, const SxRect* region = nullptr) const;
    void strongestChannelPlane (SxImageAlphaByte& dest) const;
    void computeEdgeGradientPlanes (float sigma, const SxRect* region, EdgeGradientPlanes& planes) const;

    // Through CImg (effects/cimg), whose exceptions reach the caller. A negative sigma is a percentage of the size.
    void blurCImg (float sigma);
    void quantizeCImg (int levels);
    void bilateralBlurCImg (float sigmaSpatial, float sigmaRange, float gridPercent, int passes);
    void resizeCImg (float newWidth, float newHeight); // Lanczos, alpha too
    void gradientMagnitudeCImg (float sigma, float power, bool normalise);
    void watershedSmoothCImg (float threshold, float sigma);
    void anisotropicSmoothCImg (float tensorBlur, float preBlur, int passes);
    void anisotropicBlurCImg (float amplitude, float stepLength, float angleStepDegrees, float precision,
                              const TensorField* tensors = nullptr, const SxImageAlphaByte* weights = nullptr);
    void tensorDiffusion (float strength);

    //==================================================================================================================
    // Shading and strokes (dormant/shading)

    // Lighting by the slopes of a mask, which is repeated at that scale (shading/relief). Angles are degrees.
    void applyBumpLight (const SxImageAlphaByte& bump, const SxImageAlphaByte* lightMask, float scale, float azimuth,
                         float elevation, float depth, float ambient, float highlight, const SxRect* rect = nullptr);
    void applyBumpShading (const SxImageAlphaByte& shading, float strength, const SxRect* rect = nullptr);
    void embossWithMask (const SxImageAlphaByte& bump, float scale, float azimuth, float elevation, float depth,
                         float shadowLevel);

    // Soft shadows in one colour, whose alpha is their opacity (shading/shadows). Offsets count in whole pixels; the
    // position is that of this picture's corner in the mask.
    void drawMaskShadow (const SxImageAlphaByte& mask, SxRgbaPixel colour, float blur, float offsetX, float offsetY,
                         const SxRect* rect = nullptr);
    void drawPlacedMaskShadow (const SxImageAlphaByte& mask, SxRgbaPixel colour, float blur, float offsetX,
                               float offsetY, const float position[2]);
    void drawShadowBehind (SxRgbaPixel colour, float blur, float offsetX, float offsetY); // of this picture's alpha

    // Paper (shading/paper). The repeated texture wears the alpha away where it is dark.
    static void applyPaperTexture (const SxImageRgbaBytes& source, SxImageRgbaBytes& target,
                                   const SxImageAlphaByte& texture, float scale, float strength, bool soft);
    void scatterFibres (const SxImageRgbaBytes* colourSource, const SxImageAlphaByte& mask, float spacing, float length,
                        bool useSourceColours, SxRgbaPixel colour, float fibreWidth, float scale);
    void drawTaperedSegment (SxRgbaPixel colour, float x1, float y1, float width1, float opacity1, float x2, float y2,
                             float width2, float opacity2, float minimumWidth); // widths from the middle to the rim

    // The masks' lines of local contrast, of this picture's grey (shading/paper)
    void buildContrastLineMask (SxImageAlphaByte& dest, const SxImageAlphaByte* limit, float radius, float level,
                                float strength, float blurRadius, float gamma) const;
    void drawContrastLines (SxImageRgbaBytes& dest, const SxImageAlphaByte* limit, float radius, float level,
                            float strength, float blurRadius, float gamma) const;

    // Strokes that draw this picture (shading/strokes). Hatching replaces the list and sets the brush up for it; the
    // others append. Densities are percentages, angles degrees of half the size, patterns those of HatchPattern.
    void generatePencilStrokes (std::vector<SxStroke>& strokes, int density, int seed, float contrastRadius,
                                const SxBrush& brush) const;
    void generateEdgePencilStrokes (std::vector<SxStroke>& strokes, int density, int seed, float detail,
                                    const SxBrush& brush) const;
    void traceOutlineStrokes (std::vector<SxStroke>& strokes, int density, int seed, float diameter, SxRgbaPixel colour,
                              float detail) const; // the same, found at 1500 pixels
    void generateHatchStrokes (const SxImageAlphaByte* mask, int pattern, int count, int seed, float length,
                               float variation, float diameter, float baseAngle, SxBrush& brush,
                               std::vector<SxStroke>& strokes, float angleRange, bool opacityFromMask,
                               bool colourFromImage, SxRgbaPixel fixedColour) const;

    // Painting strokes (shading/strokes), with a dab at each point or, resampled, densely. Pencil and brush take them
    // in a random order and fade towards their ends. A table of dabs has one for each degree; the angle is radians.
    void paintPencilStrokes (std::vector<SxStroke> strokes, SxBrush& brush, float textureStrength,
                             const SxImageAlphaByte* texture, float textureScale, bool resample);
    void paintBrushStrokes (std::vector<SxStroke> strokes, SxBrush& brush, bool resample);
    void paintWetStrokes (std::vector<SxStroke> strokes, SxBrush& brush, float strength, int seed, bool resample,
                          float pickUp);
    void stampPencilDab (const SxPoint& point, SxRgbaPixel colour, SxBrush& brush, float strength, float textureGain,
                         const SxImageAlphaByte* texture);
    void stampBrushDab (const SxPoint& point, SxRgbaPixel colour, SxBrush& brush, float angle, float strength,
                        const std::vector<SxRef<SxImageAlphaByte>>* dabs);

    // End of shading and strokes

    //==================================================================================================================
    // GPU pipelines (dormant/gpu)

    // They run on the calling thread, one at a time, in tiles that do not show. Without GL they change nothing.
    // Tensors, and the other picture of a composite, may have any size: they are stretched over this one.

    // Transfers
    void passThroughOnGpu(); // takes the message manager's lock
    void copyRowsFromBuffer (const uint8* bytes, int rowBytes)
    {
        copyRowRangeFromBuffer (bytes, rowBytes, 0, height - 1);
    }
    void copyRowRangeFromBuffer (const uint8* bytes, int rowBytes, int firstRow, int lastRow);

    // Smoothing along the structure. The tensors of the flows are what computeTensorsOnGpu makes of a picture.
    void computeTensorsOnGpu (float preBlurSigma, float tensorBlur, bool keepSize); // else fitted to 1000 x 1000
    void anisotropicSmoothOnGpu (const SxImageRgbaBytes& tensors, float length, float docScale, int passes);
    void edgeFlowOnGpu (const SxImageRgbaBytes& tensors, float length, int passes, float docScale);
    void edgeAwareEdgeFlowOnGpu (const SxImageRgbaBytes& tensors, const SxImageAlphaByte& mask, float length,
                                 float sigma, float docScale, int passes);
    void flowSmoothAndSharpenOnGpu (const SxImageRgbaBytes& source, const SxImageRgbaBytes& tensors, float length,
                                    float blurLength, float blurAngle, float sharpenRadius, float sharpenAmount,
                                    float labRadius, float labAmount, float docScale);
    void tensorFlowOnGpu (const SxImageRgbaBytes& tensors, float length, float sigma, float scale, float seed,
                          int passes);

    // Smoothing along diffusion tensors, by default the picture's own. The mask scales the length of the walks.
    void anisotropicBlurOnGpu (float amplitude, float stepLength, float angleStep, float gaussPrec,
                               const TensorField* tensors, const SxImageAlphaByte* mask);
    void anisotropicBlurSinglePassOnGpu (float amplitude, float stepLength, float gaussPrec, float startAngle,
                                         const TensorField* tensors, const SxImageAlphaByte* mask);
    void anisotropicBlurTileOnGpu (float amplitude, float stepLength, float angleStep, float gaussPrec,
                                   const SxImageRgbaFloat& tensors, const SxImageAlphaByte& mask, int column, int row,
                                   int tileEdge);

    // Blurs, sharpening and resizing
    void bilateralOnGpu (float radius, float rangeSigma, float scale);
    void singlePassBilateralOnGpu (float radius, float rangeSigma, float blurMultiply, int passes);
    void bilateralEdgeOnGpu (float radius, float rangeSigma, float blurMultiply, int passes);
    void gaussianBlurOnGpu (float sigma, bool alphaAware);
    void boxBlurOnGpu (float radius, float spread, int passes);
    void motionBlurOnGpu (float length, float angleRadians, int mode); // modes as in SxGpuMotionBlur
    void resizeOnGpu (const SxPoint& targetSize, int mode);            // bilinear; mode 2 enlarges with hard pixels
    void unsharpMaskOnGpu (float radius, float intensity);
    void unsharpMaskLabOnGpu (float radius, float lightnessIntensity, float aIntensity, float bIntensity);
    void localContrastOnGpu (float blurBase, float intensity);

    // Tone and colour
    void saturateContrastGammaOnGpu (float saturation, float contrast, float gamma, const SxRgbaFloatPixel& weights);
    void applyLookupTableOnGpu (const SxImageRgbaBytes& lookup, float strength); // 8 x 8 squares of 64 x 64
    void convertToLabOnGpu();                                                    // the bytes of toLabBytesInto
    void convertFromLabOnGpu();
    void toneRangeMaskOnGpu (SxImageAlphaByte& mask, float range, int kind) const; // 0 dark, 1 middle, 2 bright

    // Composites
    void maskBlendOnGpu (const SxImageRgbaBytes& other, const SxImageAlphaByte& mask, float strength);
    void overlayOnGpu (const SxImageRgbaBytes* other, float strength);
    void overlayMultiplyOnGpu (const SxImageRgbaBytes& other, float strength);
    void lightenOnGpu (const SxImageRgbaBytes& other, float strength);
    void vividLightColorBurnOnGpu (const SxImageRgbaBytes& other, float strength);
    void ravelleCompositeOnGpu (const SxImageRgbaBytes& source, int mode, float strength); // 0 is the only mode

    // Light and shadow. Angles are degrees; a bump map of another size is repeated at the bump scale.
    void bumpMapLightingOnGpu (const SxImageAlphaByte& bumpMap, float bumpScale, float azimuth, float elevation,
                               float heightAmount, float lightAdjuster, float shadowAdjuster);
    void bumpMapLightingDefaultOnGpu (const SxImageAlphaByte& bumpMap, float bumpScale, float heightAmount,
                                      float lightAdjuster, float shadowAdjuster);
    void shadowPaperOnGpu (const SxFloatPlane& heights, const SxShading&, int lightIndex, float scale);
    void shadowPaperDualDepthOnGpu (const SxFloatPlane& heights, const SxFloatPlane& secondHeights, const SxShading&,
                                    int lightIndex, float scale);
    void dropShadowOnGpu (const SxFloatPlane& heights, const SxShading&, float scale, float blurScale);

    // Textures. Radii are those of a picture of 1024 pixels.
    void fractalNoiseOnGpu (float scale, float strength, float persistence, float seed);
    void fractalNoiseVariantOnGpu (float scale, float strength, float persistence, float seed); // coloured
    void diffuseOnGpu (float radius, int passes, float seed);
    void neighbourhoodPassesOnGpu (int passes); // medians of 3 x 3
    void repeatedPassesOnGpu (int passes);      // light smoothing
    void edgeJitterOnGpu (const SxImageAlphaByte& edges, float radius, float edgeDifference, float seed, int passes);
    void edgeDiffuseOnGpu (const SxImageAlphaByte& edges, float radius, float seed, int passes);

    // Paints from the three masks of watercolorRegionsOnGpu
    void watercolorWetRenderOnGpu (const SxImageRgbaBytes& tensors, const SxImageAlphaByte& brightness,
                                   const SxImageAlphaByte& colourIds, const SxImageAlphaByte& secondBrightness,
                                   const std::vector<SxRgbaPixel>& palette, float spread, float sigma, float contrast,
                                   int spreadMode, float scaleFactor);

    // End of the GPU pipelines

private:
    void allocate (int newWidth, int newHeight);
    void freePixels();
    void takePixelsOf (SxImageRgbaBytes& other);

    SxImageRgbaBytes& operator= (const SxImageRgbaBytes&) = delete;
};

/** Deletes a raw file in the product's folder. */
void deleteAppDataFile (const String& name);
