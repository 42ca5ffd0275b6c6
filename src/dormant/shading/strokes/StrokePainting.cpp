#include "dormant/effects/records/DabPlaces.h"
#include "dormant/effects/records/DabStamp.h"
#include "dormant/effects/records/SxStroke.h"
#include "dormant/shading/strokes/DabTable.h"
#include "framework/core/SharedHelpers.h"
#include "framework/image/Compositing.h"

namespace
{
/** Calls stamp (point, strength) at full strength up to the middle, then fading. */
template <class Stamp>
void stampAlong (const std::vector<SxPoint>& line, Stamp&& stamp)
{
    if (line.size() == 1)
        stamp (line.front(), 1.0f);

    const auto middle = line.size() / 2;

    for (size_t i = 1; i < line.size(); ++i)
        if (line[i].x != line[i - 1].x || line[i].y != line[i - 1].y)
            stamp (line[i], i <= middle ? 1 : squared (1 - (float) (i - middle) / (float) (line.size() - middle)));
}

/** A canvas to be laid over the target, with the strokes stamped by stamp (canvas, point, colour, strength). */
template <class Stamp>
SxRef<SxImageRgbaBytes> paintCanvas (const SxImageRgbaBytes& target, std::vector<SxStroke>& strokes,
                                     const SxBrush& brush, bool resample, Stamp&& stamp)
{
    // A translucent pixel laid over itself would grow denser.
    auto canvas = makeRef<SxImageRgbaBytes> (target.width, target.height);
    pixelsOf (*canvas, target)
        .forEach ([] (SxRgbaPixel& out, SxRgbaPixel in) { out = in.alpha == 255 ? in : SxRgbaPixel(); });

    shuffleStrokes (strokes, toInt (randomUnitFloat() * 1.0e9f));

    for (auto& stroke : strokes)
        stampAlong (resample ? dabPlacesAlong (stroke.mLine, brush.diameter * 0.135f * 0.3f) : stroke.mLine,
                    [&] (const SxPoint& point, float taper)
                    { stamp (*canvas, point, stroke.getColor(), taper * stroke.getOpacity()); });

    return canvas;
}
}

void SxImageRgbaBytes::paintPencilStrokes (std::vector<SxStroke> strokes, SxBrush& brush, float textureStrength,
                                           const SxImageAlphaByte* texture, float textureScale, bool resample)
{
    const auto canvas =
        paintCanvas (*this, strokes, brush, resample,
                     [&] (SxImageRgbaBytes& on, const SxPoint& point, SxRgbaPixel colour, float strength)
                     { on.stampPencilDab (point, colour, brush, strength, textureStrength, nullptr); });

    if (texture != nullptr)
        applyPaperTexture (*canvas, *canvas, *texture, textureScale, textureStrength * 0.75f, true);

    // Where nothing was drawn, laying a pixel over itself could cost it a level.
    pixelsOf (*canvas, *this)
        .forEach ([] (SxRgbaPixel& drawn, SxRgbaPixel below)
                  { drawn = withAlpha (drawn, 255) == below ? below : drawn; });
    compositeOver (*this, *canvas);
}

void SxImageRgbaBytes::paintBrushStrokes (std::vector<SxStroke> strokes, SxBrush& brush, bool resample)
{
    compositeOver (*this,
                   *paintCanvas (*this, strokes, brush, resample,
                                 [&] (SxImageRgbaBytes& on, const SxPoint& point, SxRgbaPixel colour, float strength)
                                 { on.stampBrushDab (point, colour, brush, 0, strength, nullptr); }));
}

void SxImageRgbaBytes::stampPencilDab (const SxPoint& point, SxRgbaPixel colour, SxBrush& brush, float strength,
                                       float textureGain, const SxImageAlphaByte* texture)
{
    const bool isTextured = texture != nullptr && texture->getNumPixels() > 0;

    DabStamp (*brush.getScaledDab (1), point, areaOf (nullptr, *this))
        .forEachCovered (
            [&] (int x, int y, int value)
            {
                const int tooth =
                    isTextured
                        ? toByte (pixelAt (*texture, x % texture->width, y % texture->height) * (textureGain + 0.15f))
                        : 255;
                pixelAt (*this, x, y).paintOver (colour, (float) (value * tooth) * strength / (255 * 255));
            });
}

void SxImageRgbaBytes::stampBrushDab (const SxPoint& point, SxRgbaPixel colour, SxBrush& brush, float angle,
                                      float strength, const DabTable* dabs)
{
    DabStamp (dabForAngle (brush, dabs, angle), point, areaOf (nullptr, *this))
        .forEachCovered ([&] (int x, int y, int value)
                         { pixelAt (*this, x, y).paintOver (colour, (float) value * strength / 255); });
}
