#include "dormant/shading/strokes/WetPaint.h"

#include "dormant/effects/records/DabPlaces.h"
#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/records/DabStamp.h"
#include "dormant/effects/records/SxStroke.h"

namespace
{
void layOver (const WetBlendTables& tables, SxRgbaPixel& below, SxRgbaPixel paint, size_t alpha)
{
    if (alpha == 0)
        return;

    below.alpha = tables.over[below.alpha][alpha];
    const size_t share = tables.ratio[alpha][below.alpha];
    below = mapColours ([&] (size_t old, size_t laid)
                        { return tables.product[laid][share] + tables.product[old][255 - share]; },
                        below, paint);
}
}

const WetBlendTables& buildWetBlendTables()
{
    static const auto tables = []
    {
        auto made = std::make_unique<WetBlendTables>();

        for (int i = 0; i < 256; ++i)
        {
            made->product[(size_t) i] = makeByteTable ([i] (int j) { return multiplyBytes (i, j); });
            made->ratio[(size_t) i] =
                makeByteTable ([i] (int j) { return j == 0 ? 0 : std::round ((double) i / j * 255); });
            made->over[(size_t) i] = makeByteTable ([i] (int j) { return (255 - i) * j / 255 + i; });
        }

        return made;
    }();

    return *tables;
}

void stampWetDab (SxImageRgbaBytes& canvas, SxImageRgbaBytes& tile, const SxPoint& point, SxBrush& brush, float deposit,
                  float angleRadians, float pickUp, const DabTable* dabs)
{
    const auto& tables = buildWetBlendTables();
    const size_t taken = toByte (pickUp * 255), left = toByte (deposit * 255);
    const DabStamp stamp (dabForAngle (brush, dabs, angleRadians), point, areaOf (nullptr, canvas));

    stamp.forEachCovered (
        [&] (int x, int y, int value)
        {
            if (! tile.contains (x - stamp.left, y - stamp.top))
                return;

            auto &pixel = pixelAt (canvas, x, y), &carried = pixelAt (tile, x - stamp.left, y - stamp.top);
            layOver (tables, carried, pixel, pixel.alpha * taken >> 8);
            layOver (tables, pixel, carried, carried.alpha * (size_t) value * left >> 16);
        });
}

void SxImageRgbaBytes::paintWetStrokes (std::vector<SxStroke> strokes, SxBrush& brush, float strength, int seed,
                                        bool resample, float pickUp)
{
    constexpr size_t fewestPoints = 6;
    constexpr float fastestDriftRadians = 0.0775f; // from one dab to the next
    const float spacing = jmax ((brush.diameter - 3) * 4.5f / 16, 0.25f) * 0.3f;
    const auto dabs = makeDabTable (brush);
    SxImageRgbaBytes tile (dabs.front()->width, dabs.front()->height);

    for (size_t index = 0; index < strokes.size(); ++index)
    {
        auto& stroke = strokes[index];
        const auto line = resample ? dabPlacesAlong (stroke.mLine, spacing) : stroke.mLine;

        if (line.size() < fewestPoints)
            continue;

        const float drift = (2 * hashedRandomFloat ((int) index, seed) - 1) * fastestDriftRadians;
        tile.fill (stroke.getColor());

        for (size_t i = 0; i < line.size(); ++i)
        {
            const auto &to = line[jmax (i, (size_t) 1)], &from = *(&to - 1);
            stampWetDab (*this, tile, line[i], brush, stroke.getOpacity() * strength * 0.6f,
                         std::atan2 (to.x - from.x, to.y - from.y) + drift * (float) (i + 1), pickUp, &dabs);
        }
    }
}
