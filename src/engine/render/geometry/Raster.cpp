#include "engine/render/geometry/Raster.h"

#include "framework/core/CheckedImage.h"

namespace KelvaneAssemblyRender
{
namespace
{
const Colour bareWood { 0xffad824e }, engravedWood { 0xc032200f };
constexpr int marginPixels = 3;
constexpr int insideFrom = 128; // the coverage from which a pixel belongs to the piece

double limitedDensity (double pixelsPerMm, double longerSideMM)
{
    constexpr int usablePixels = maxRasterSide - 2 * marginPixels - 2; // both ends are rounded outwards
    return longerSideMM * pixelsPerMm > usablePixels ? usablePixels / longerSideMM : pixelsPerMm;
}

/** A material's picture ends with its page, but a box's front or a frame reaches beyond that. Repeating the picture
    would show a seam there, so every second copy is mirrored. */
void mirrorRepeats (Graphics& g, const FillType& fill)
{
    constexpr float mostCopies = 1000; // beyond that it is a pattern, made to be repeated
    const auto pictureSize = AffineTransform::scale ((float) fill.image.getWidth(), (float) fill.image.getHeight());
    const auto copiesToPixels = pictureSize.followedBy (fill.transform);
    const auto needed = g.getClipBounds().toFloat().transformedBy (copiesToPixels.inverted());

    if (! Rectangle<float> (-mostCopies, -mostCopies, 2 * mostCopies, 2 * mostCopies).contains (needed)
        || needed.getWidth() * needed.getHeight() > mostCopies)
        return;

    const auto copies = needed.getSmallestIntegerContainer();

    for (int y = copies.getY(); y < copies.getBottom(); ++y)
        for (int x = copies.getX(); x < copies.getRight(); ++x)
            if (x % 2 != 0 || y % 2 != 0)
            {
                const auto mirror = AffineTransform::scale (x % 2 != 0 ? -1.0f : 1.0f, y % 2 != 0 ? -1.0f : 1.0f);
                Path copy;
                copy.addRectangle (Rectangle<int> (x, y, 1, 1));
                g.setFillType ({ fill.image, mirror.followedBy (fill.transform) });
                g.fillPath (copy, copiesToPixels);
            }
}

/** Paints in bands, so that all cores help and no second copy of a large raster is needed. */
void storeRasterColours (Raster& raster, const FillType& fill, const Path& engraving, const AffineTransform& toPixels,
                         const Workers& workers)
{
    constexpr int bandHeight = 128;
    raster.colour.resize ((size_t) raster.width * (size_t) raster.height);

    const auto paintBand = [&] (int index)
    {
        const auto top = index * bandHeight;
        const auto toBand = toPixels.translated (0, (float) -top);
        const Image band = createCheckedImage (Image::ARGB, raster.width, jmin (bandHeight, raster.height - top), true);

        {
            Graphics g (band);
            g.fillAll (bareWood);
            g.setImageResamplingQuality (Graphics::highResamplingQuality);
            g.setFillType (fill.transformed (toBand));
            g.fillRect (band.getBounds());

            if (fill.isTiledImage())
                mirrorRepeats (g, fill.transformed (toBand));

            g.setColour (engravedWood);
            g.fillPath (engraving, toBand);
        }

        raster.colour.store (band, raster.indexOf (0, top));
    };

    workers.forEach ((raster.height + bandHeight - 1) / bandHeight, paintBand);
}

/** One pass over a row, from the row before it and then along it. Both have a pixel more at either end. */
void carryDistances (uint16* row, const uint16* rowBefore, int width, int direction)
{
    for (int x = 0; x < width; ++x)
        row[x] = std::min (
            { row[x], (uint16) (rowBefore[x] + 3), (uint16) (rowBefore[x - 1] + 4), (uint16) (rowBefore[x + 1] + 4) });

    for (int i = 0, x = direction > 0 ? 0 : width - 1; i < width; ++i, x += direction)
        row[x] = std::min (row[x], (uint16) (row[x - direction] + 3));
}

/** Distances in pixels, measured with steps that cost 3 straight and 4 diagonally. */
std::vector<uint8> chamferDistance (const AlphaMask& coverage, const Workers& workers)
{
    const auto width = coverage.width, height = coverage.height;
    std::vector<uint16> thirds ((size_t) (width + 2) * (size_t) (height + 2), 60000);
    const auto row = [&] (int y) { return thirds.data() + (size_t) (y + 1) * (size_t) (width + 2) + 1; };

    for (int y = 0; y < height; ++y)
    {
        workers.throwIfCancelled();

        for (int x = 0; x < width; ++x)
            if (coverage.at (x, y) >= insideFrom)
                row (y)[x] = 0;

        carryDistances (row (y), row (y - 1), width, 1);
    }

    std::vector<uint8> distance (coverage.bytes.size());

    for (int y = height; --y >= 0;)
    {
        workers.throwIfCancelled();
        carryDistances (row (y), row (y + 1), width, -1);
        std::transform (row (y), row (y) + width, distance.data() + (size_t) y * (size_t) width,
                        [] (int value) { return (uint8) jmin ((value + 1) / 3, 255); });
    }

    return distance;
}

Rgb findMeanColour (const Raster& raster, const Workers& workers)
{
    Rgb sum;
    size_t count = 0, pixel = 0;

    for (int y = 0; y < raster.height; ++y)
    {
        workers.throwIfCancelled();

        for (int x = 0; x < raster.width; ++x, ++pixel)
            if (raster.coverage.bytes[pixel] >= insideFrom)
            {
                sum += raster.colour[pixel];
                ++count;
            }
    }

    return count > 0 ? sum / (double) count : Rgb();
}
}

Rgb Raster::colourAt (Point<double> pixel) const
{
    if (width < 2 || height < 2)
        return colour[0];

    const auto x = std::clamp (pixel.x - 0.5, 0.0, width - 1.0), y = std::clamp (pixel.y - 0.5, 0.0, height - 1.0);
    const auto left = jmin ((int) x, width - 2), top = jmin ((int) y, height - 2);
    const auto upper = (size_t) top * (size_t) width + (size_t) left, lower = upper + (size_t) width;
    return bilinear (colour[upper], colour[upper + 1], colour[lower], colour[lower + 1], x - left, y - top);
}

double Raster::luminanceAt (int x, int y) const
{
    const auto* bytes = colour.getBytes (indexOf (x, y));
    return (0.3 * bytes[0] + 0.6 * bytes[1] + 0.1 * bytes[2]) / 255;
}

Vec3 Raster::reliefNormalAt (Point<double> pixel, double steepness) const
{
    const auto x = (int) pixel.x, y = (int) pixel.y;
    return safeNormalize ({ -steepness * (luminanceAt (x + 1, y) - luminanceAt (x - 1, y)),
                            -steepness * (luminanceAt (x, y + 1) - luminanceAt (x, y - 1)), 1 });
}

std::shared_ptr<Raster> makePieceRaster (const Path& outline, const Path& engraving, const FillType& fill,
                                         double pixelsPerMm, const Workers& workers)
{
    workers.throwIfCancelled();
    const auto bounds = outline.getBounds().toDouble();
    const auto density = limitedDensity (pixelsPerMm, jmax (bounds.getWidth(), bounds.getHeight()));
    const auto left = std::floor (bounds.getX() * density) - marginPixels;
    const auto top = std::floor (bounds.getY() * density) - marginPixels;

    auto raster = std::make_shared<Raster>();
    raster->width =
        (int) jlimit<double> (1, maxRasterSide, std::ceil (bounds.getRight() * density) - left + marginPixels);
    raster->height =
        (int) jlimit<double> (1, maxRasterSide, std::ceil (bounds.getBottom() * density) - top + marginPixels);
    raster->originX = left / density;
    raster->originY = top / density;
    raster->pixelsPerMm = density;

    const auto toPixels = AffineTransform::scale ((float) density).translated ((float) -left, (float) -top);
    raster->coverage = rasterisePathCoverage (raster->width, raster->height, outline, toPixels);
    workers.throwIfCancelled();
    storeRasterColours (*raster, fill, engraving, toPixels, workers);
    return raster;
}

std::shared_ptr<Raster> makeSideRaster (const FillType& fill, double lengthMM, double depthMM, double pixelsPerMm,
                                        const Workers& workers)
{
    auto raster = std::make_shared<Raster>();
    raster->pixelsPerMm = limitedDensity (pixelsPerMm, jmax (lengthMM, depthMM));
    raster->width = jmax ((int) std::ceil (lengthMM * raster->pixelsPerMm), 2);
    raster->height = jmax ((int) std::ceil (depthMM * raster->pixelsPerMm), 2);
    storeRasterColours (*raster, fill, {}, AffineTransform::scale ((float) raster->pixelsPerMm), workers);
    return raster;
}

void prepareRaster (Raster& raster, const Workers& workers)
{
    if (raster.prepared)
        return;

    raster.distance = chamferDistance (raster.coverage, workers);
    raster.meanColour = findMeanColour (raster, workers);
    raster.prepared = true;
}
}
