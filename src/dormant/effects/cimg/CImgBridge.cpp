#include "dormant/effects/cimg/CImgBridge.h"

#include "dormant/effects/cimg/TensorField.h"
#include "dormant/effects/support/PixelLoops.h"
#include "framework/core/RectangleFitting.h"

#define cimg_display 0
#define cimg_verbosity 0
#include <CImg.h>

namespace
{
using cimg_library::CImg;

constexpr int usualWorkingSide = 1000;
constexpr int sobelScheme = 2, rotationInvariantScheme = 3;
constexpr int nearestNeighbour = 1, lanczos = 6;

/** Where a plane's byte lies in a pixel: red, green, blue, alpha. */
template <class Raster>
auto& planeByte (Raster& raster, int x, int y, int plane)
{
    using Byte = std::conditional_t<std::is_const_v<Raster>, const uint8, uint8>;
    return reinterpret_cast<Byte*> (raster.getRowPointer (y) + x)[(size_t) (plane + 1) % sizeof (*raster.pixels)];
}

template <class Raster>
CImgBytes toPlanes (const Raster& raster, int numPlanes)
{
    CImgBytes image ((unsigned) raster.width, (unsigned) raster.height, 1, (unsigned) numPlanes);
    cimg_forXYC (image, x, y, c) image (x, y, 0, c) = planeByte (raster, x, y, c);
    return image;
}

template <class Value, class Raster>
void fromPlanes (const CImg<Value>& image, Raster& raster, Value levelsPerUnit = 1)
{
    jassert (image.is_empty() || (image.width() == raster.width && image.height() == raster.height));
    cimg_forXYC (image, x, y, c) planeByte (raster, x, y, c) = toByte (image (x, y, 0, c) * levelsPerUnit);
}

template <class Value>
float inPixels (float sigma, const CImg<Value>& image)
{
    return sigma < 0 ? -sigma * (float) jmax (image.width(), image.height()) / 100 : sigma;
}

/** With Deriche's filter; the border goes on outside. */
template <class Value>
void blur (CImg<Value>& image, float sigma)
{
    // Far beyond the picture's size the mean is the same, and the filter's factors vanish.
    const auto most = 16.0f * (float) jmax (image.width(), image.height());

    if (sigma = jmin (inPixels (sigma, image), most); sigma > 0)
        image.blur (sigma, sigma, 0, 1, false);
}

void gradientMagnitude (CImgFloats& image, float sigma, float power, bool normalise, int scheme)
{
    if (image.is_empty())
        return;

    blur (image, jmax (0.0f, sigma));
    auto gradients = image.get_gradient ("xy", scheme);
    image = (gradients[0].sqr() += gradients[1].sqr()).sqrt();

    if (power != 1)
        image.pow (power);

    if (normalise)
        image.normalize (0, 1);
}

/** Floods the gradient of a grey picture from its low points, and gives each basin the value at its lowest one. */
template <class Value>
bool flattenBasins (CImg<Value>& values, CImgFloats grey, float threshold, float sigma)
{
    gradientMagnitudeInPlace (grey, sigma, 1, false);
    CImg<int> basins ((unsigned) grey.width(), (unsigned) grey.height(), 1, 1, 0);
    std::vector<Point<int>> seeds;

    cimg_forXY (grey, x, y)
    {
        const int i = jmax (1, jmin (x, grey.width() - 2)), j = jmax (1, jmin (y, grey.height() - 2));

        if (grey (x, y) < std::min (
                { threshold, grey.atXY (i - 1, j), grey.atXY (i + 1, j), grey.atXY (i, j - 1), grey.atXY (i, j + 1) }))
        {
            seeds.emplace_back (x, y);
            basins (x, y) = (int) seeds.size();
        }
    }

    if (seeds.empty())
        return false;

    basins.watershed (grey *= -1);
    auto smoothed = values;
    blur (smoothed, sigma);

    cimg_forXYC (values, x, y, c)
    {
        if (const int basin = basins (x, y); basin > 0)
            values (x, y, 0, c) = smoothed (seeds[(size_t) basin - 1].x, seeds[(size_t) basin - 1].y, 0, c);
    }

    return true;
}

CImgFloats resized (CImgFloats image, int width, int height)
{
    image.resize (width, height, -100, -100, nearestNeighbour);
    return image;
}

Point<int> workingSize (const CImgBytes& image, int side = usualWorkingSide)
{
    SxRect fitted (0, 0, (float) image.width(), (float) image.height());
    aspectFitRectangle (fitted, { 0, 0, (float) side, (float) side });
    return { (int) (fitted.right - fitted.left + 1), (int) (fitted.bottom - fitted.top + 1) };
}

CImgFloats workingCopy (const CImgBytes& image, int side = usualWorkingSide)
{
    const auto size = workingSize (image, side);
    return image.get_resize (size.x, size.y, -100, -100, nearestNeighbour);
}

float scaleOf (const CImgBytes& image) { return (float) jmax (image.width(), image.height()) / 1024; }

/** Tensors that smooth along the contours only. */
CImgFloats diffusionTensors (CImgFloats image, float preBlur, float sigma)
{
    if (! image.is_empty())
        image.diffusion_tensors (0, 1, preBlur, sigma, false);

    return image;
}

CImgFloats scaledTensors (const CImgBytes& image, float tensorBlur, float preBlur, bool resizeBack = true,
                          bool fullSize = false)
{
    if (image.is_empty())
        return {};

    auto tensors = diffusionTensors (fullSize ? CImgFloats (image) : workingCopy (image), preBlur, tensorBlur + 1);
    tensors *= scaleOf (image);
    return resizeBack ? resized (std::move (tensors), image.width(), image.height()) : std::move (tensors);
}

TensorField toField (const CImgFloats& tensors)
{
    const auto plane = [&] (int index)
    {
        Plane<float> values (tensors.width(), tensors.height());
        std::copy_n (tensors.data (0, 0, 0, (unsigned) index), values.getNumPixels(), values.pixels);
        return values;
    };

    return tensors.is_empty() ? TensorField() : TensorField { plane (0), plane (1), plane (2) };
}

struct Smoothing
{
    float amplitude, stepLength, angleStepDegrees, precision;
};

void smoothAlong (CImgBytes& image, const CImgFloats& tensors, const Smoothing& how)
{
    if (! image.is_empty())
        image.blur_anisotropic (tensors, how.amplitude, how.stepLength, how.angleStepDegrees, how.precision, 0, true);
}
}

CImgBytes cimgFromMask (const SxImageAlphaByte& mask) { return toPlanes (mask, 1); }
CImgBytes cimgFromRgb (const SxImageRgbaBytes& image) { return toPlanes (image, 3); }
CImgFloats cimgFloatFromMask (const SxImageAlphaByte& mask) { return CImgFloats (cimgFromMask (mask)) /= 255; }
CImgFloats cimgFloatFromRgb (const SxImageRgbaBytes& image) { return CImgFloats (cimgFromRgb (image)) /= 255; }
void cimgToMask (const CImgBytes& planes, SxImageAlphaByte& mask) { fromPlanes (planes, mask); }
void cimgToRgb (const CImgBytes& planes, SxImageRgbaBytes& image) { fromPlanes (planes, image); }
void cimgFloatToMask (const CImgFloats& planes, SxImageAlphaByte& mask) { fromPlanes (planes, mask, 255.0f); }
void cimgFloatToRgb (const CImgFloats& planes, SxImageRgbaBytes& image) { fromPlanes (planes, image, 255.0f); }

void cimgFloatToRgbOpaque (const CImgFloats& planes, SxImageRgbaBytes& image)
{
    image.fill ({ 255, 0, 0, 0 });
    cimgFloatToRgb (planes, image);
}

void gradientMagnitudeInPlace (CImgFloats& image, float sigma, float power, bool normalise)
{
    gradientMagnitude (image, sigma, power, normalise, rotationInvariantScheme);
}

void SxImageRgbaBytes::blurCImg (float sigma)
{
    auto planes = cimgFromRgb (*this);
    blur (planes, sigma);
    cimgToRgb (planes, *this);
}

void SxImageRgbaBytes::quantizeCImg (int levels)
{
    cimgToRgb (cimgFromRgb (*this).quantize ((unsigned) jmax (1, levels), true), *this);
}

void SxImageRgbaBytes::bilateralBlurCImg (float sigmaSpatial, float sigmaRange, float gridPercent, int passes)
{
    auto planes = cimgFromRgb (*this);

    // The library pads its grid by twice the sigma, in cells: both must be limited, or its size does not fit an int.
    const auto limited = [] (float sigma, float most) { return sigma > 0 ? jmin (sigma, most) : 0; };
    const float sigma = limited (inPixels (sigmaSpatial, planes), (float) jmax (width, height));
    const float smallestCell = jmax (1.0f, sigma / 64);

    // The library wants the cells' size; a negative percentage stands for a number of cells, and 0 leaves it to the
    // library.
    const auto cellSize = [=, grid = std::trunc (gridPercent)] (int size)
    { return grid != 0 ? jmax (smallestCell, grid > 0 ? 100 / grid : (float) size / -grid) : 0; };
    constexpr float valueCells = 32;

    for (int pass = 0; pass < passes && ! planes.is_empty(); ++pass)
    {
        const auto range = (float) (planes.max() - planes.min());
        planes.blur_bilateral (+planes, sigma, sigma, sigma,
                               limited (sigmaRange < 0 ? -sigmaRange * range / 100 : sigmaRange, range),
                               cellSize (width), cellSize (height), 1, (range + 1) / valueCells);
    }

    cimgToRgb (planes, *this);
}

void SxImageRgbaBytes::resizeCImg (float newWidth, float newHeight)
{
    const auto sideFor = [] (int wanted, int current)
    { return wanted >= 0 ? wanted : jmax (1, toInt (-0.01 * wanted * current)); };
    SxImageRgbaBytes result (sideFor (toInt (newWidth), width), sideFor (toInt (newHeight), height));

    if (result.getNumPixels() > 0 && getNumPixels() > 0)
        fromPlanes (toPlanes (*this, 4).resize (result.width, result.height, 1, 4, lanczos), result);

    takePixelsOf (result);
}

void SxImageRgbaBytes::gradientMagnitudeCImg (float sigma, float power, bool normalise)
{
    auto planes = cimgFloatFromRgb (*this);
    gradientMagnitudeInPlace (planes, sigma, power, normalise);

    cimg_forXY (planes, x, y)
    {
        auto& pixel = pixelAt (*this, x, y);
        pixel =
            greyPixel (pixel.alpha, toByte ((planes (x, y, 0, 0) + planes (x, y, 0, 1) + planes (x, y, 0, 2)) * 85));
    }
}

void SxImageAlphaByte::gradientMagnitudeCImg (float sigma, float power, bool normalise)
{
    auto plane = cimgFloatFromMask (*this);
    gradientMagnitude (plane, sigma, power, normalise, sobelScheme);
    cimgFloatToMask (plane, *this);
}

void SxImageAlphaByte::watershedSmoothCImg (float threshold, float sigma)
{
    if (auto values = cimgFloatFromMask (*this); flattenBasins (values, values, threshold / 255, sigma))
        cimgFloatToMask (values, *this);
}

void SxImageRgbaBytes::watershedSmoothCImg (float threshold, float sigma)
{
    if (auto values = cimgFromRgb (*this);
        flattenBasins (values, cimgFromMask (SxImageAlphaByte (*this)), threshold, sigma))
        cimgToRgb (values, *this);
}

TensorField makeDiffusionTensors (const SxImageAlphaByte& mask)
{
    return toField (diffusionTensors (cimgFromMask (mask), sizeScale (mask), 1.1f * sizeScale (mask)));
}

TensorField makeReducedDiffusionTensors (const SxImageAlphaByte& mask, int side)
{
    return mask.getNumPixels() == 0 ? TensorField()
                                    : toField (diffusionTensors (workingCopy (cimgFromMask (mask), side), 1.1f, 1.1f));
}

void rgbTensorField (TensorField& result, const SxImageRgbaBytes& image, float tensorBlur, float preBlur,
                     bool resizeBack, bool fullSize)
{
    result = toField (scaledTensors (cimgFromRgb (image), tensorBlur, preBlur, resizeBack, fullSize));
}

void maskTensorField (TensorField& result, const SxImageAlphaByte& mask, float tensorBlur, float preBlur,
                      bool resizeBack, bool fullSize)
{
    result = toField (scaledTensors (toPlanes (mask, 3), tensorBlur, preBlur, resizeBack, fullSize));
}

void rgbStructureTensorField (TensorField& result, const SxImageRgbaBytes& image, float tensorBlur, float preBlur)
{
    result = {};

    if (image.getNumPixels() == 0)
        return;

    auto planes = workingCopy (cimgFromRgb (image));
    blur (planes, preBlur);
    auto tensors = planes.normalize (0, 255).get_structure_tensors (true);
    blur (tensors, tensorBlur + 1);
    result = toField (tensors);
}

void SxImageAlphaByte::anisotropicSmoothCImg (float tensorBlur, float contrastRadius, bool prefilter, int preset,
                                              int passes)
{
    if (prefilter)
    {
        medianFilterThreaded ((int) sizeScale (*this));
        localContrastInto (*this, *this, sizeScale (*this) * contrastRadius, 1, 0.2f);
    }

    const auto how = preset == 2 ? Smoothing { 30, 2, 70, 1.1f }
                                 : (preset == 1 ? Smoothing { 30, 2, 95, 1.1f } : Smoothing { 30, 2, 130, 0.65f });
    auto plane = cimgFromMask (*this);

    for (int pass = 0; pass < jmax (1, passes); ++pass)
    {
        const bool isReduced = pass == 0 && workingSize (plane).x < width;
        smoothAlong (
            plane, isReduced ? scaledTensors (plane, tensorBlur, 0) : diffusionTensors (plane, 0, tensorBlur + 1), how);
    }

    cimgToMask (plane, *this);
}

void SxImageAlphaByte::anisotropicSmoothSharpenCImg (float tensorBlur, bool equalise)
{
    medianFilterThreaded ((int) ((sizeScale (*this) + 1) * 0.5f));
    auto plane = cimgFromMask (*this);
    blur (plane, 0.3f * sizeScale (*this));
    plane.sharpen (4000, false, 1, 0, 0);
    smoothAlong (plane, scaledTensors (plane, tensorBlur, 0), { 30, 0.8f, 30, 1.1f });

    // Equalising divides by the range of the values.
    if (equalise && ! plane.is_empty() && plane.min() < plane.max())
        plane.equalize (256);

    if (equalise)
        plane.normalize (0, 255);

    cimgToMask (plane, *this);
}

void SxImageRgbaBytes::anisotropicSmoothCImg (float tensorBlur, float preBlur, int passes)
{
    auto planes = cimgFromRgb (*this);
    const auto tensors = scaledTensors (planes, tensorBlur, preBlur);

    for (int pass = 0; pass < jmax (1, passes); ++pass)
        smoothAlong (planes, tensors, { 60, 0.8f, 30, 1.1f });

    cimgToRgb (planes, *this);
}

void SxImageAlphaByte::anisotropicSmoothPassesCImg (float tensorBlur, float preBlur, int passes)
{
    auto plane = cimgFromMask (*this);
    const auto tensors = scaledTensors (plane, tensorBlur, preBlur);
    smoothAlong (plane, tensors, { 30, 1.1f, 75, 1.1f });

    for (int pass = 1; pass < passes; ++pass)
        smoothAlong (plane, tensors, { 30, 2, 135, 0.65f });

    cimgToMask (plane, *this);
}
