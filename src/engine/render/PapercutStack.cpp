#include "engine/render/KelvaneAssemblyRender.h"
#include "engine/render/geometry/ShownPieces.h"

namespace KelvaneAssemblyRender
{
namespace
{
const Colour backCard { 0xffefebe3 }, foam { 0xfff1efe9 };
constexpr double backCardMM = 3, paperMM = 0.5, frameAbovePaperMM = 8;
constexpr double foamInsetMM = 1; // from the frame

using Area = Rectangle<double>;

double getStripWidth (double width, double height) { return jlimit (4.0, 8.0, 0.03 * jmin (width, height)); }

/** Short pieces of tape along the four edges. */
void addStrips (std::vector<Area>& places, double width, double height, double strip)
{
    const auto across = jmax (roundToInt ((width - 2 * foamInsetMM) / strip), 2);
    const auto stepX = (width - 2 * foamInsetMM) / across;

    for (int k = 0; k < across; ++k)
        for (const auto y : { foamInsetMM, height - foamInsetMM - strip })
            places.push_back ({ foamInsetMM + k * stepX, y, stepX, strip });

    const auto down = jmax (roundToInt ((height - 2 * foamInsetMM) / strip), 2);
    const auto stepY = (height - 2 * foamInsetMM) / down;

    for (int k = 0; k < down; ++k)
    {
        const auto top = jmax (foamInsetMM + k * stepY, strip + foamInsetMM);
        const auto bottom = jmin (foamInsetMM + (k + 1) * stepY, height - foamInsetMM - strip);

        if (top < bottom)
            for (const auto x : { foamInsetMM, width - foamInsetMM - strip })
                places.push_back ({ x, top, strip, bottom - top });
    }
}

/** Squares on a grid between the strips. */
void addPads (std::vector<Area>& places, double width, double height, double side, double pitch)
{
    const auto margin = side + foamInsetMM + pitch / 2;
    const auto gridWidth = width - 2 * margin, gridHeight = height - 2 * margin;

    if (gridWidth < 0 || gridHeight < 0)
        return;

    const auto columns = roundToInt (gridWidth / pitch) + 1, rows = roundToInt (gridHeight / pitch) + 1;
    const auto place = [&] (int index, int count, double span)
    { return (count > 1 ? index * span / (count - 1) : span / 2) + margin - side / 2; };

    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            places.push_back ({ place (column, columns, gridWidth), place (row, rows, gridHeight), side, side });
}

/** Where a layer has paper inside the frame. */
struct PaperMask
{
    bool holds (const Area& place) const
    {
        const auto left = (int) std::floor (pixelsPerMm * place.getX());
        const auto top = (int) std::floor (pixelsPerMm * place.getY());
        const auto right = (int) std::ceil (pixelsPerMm * place.getRight());
        const auto bottom = (int) std::ceil (pixelsPerMm * place.getBottom());

        if (left < 0 || top < 0 || right > mask.width || bottom > mask.height)
            return false;

        for (int y = top; y < bottom; ++y)
            for (int x = left; x < right; ++x)
                if (mask.at (x, y) < 128)
                    return false;

        return true;
    }

    AlphaMask mask;
    double pixelsPerMm;
};

PaperMask rasterizeOutlineMask (const Path& outline, double width, double height)
{
    const auto density = jlimit (1.0, 4.0, 1200 / jmax (width, height));
    return { rasterisePathCoverage ((int) std::ceil (density * width), (int) std::ceil (density * height), outline,
                                    AffineTransform::scale ((float) density)),
             density };
}

/** Foam wherever both layers can hold it; smaller pieces when there is no such place for the usual ones. */
Path spacerOutline (const PaperMask& upper, const PaperMask& lower, double width, double height)
{
    Path outline;

    for (const bool fine : { false, true })
    {
        const auto strip = getStripWidth (width, height) * (fine ? 0.55 : 1);
        const auto pitch = jlimit (14.0, 40.0, 0.12 * jmin (width, height)) * (fine ? 0.5 : 1);

        if (! outline.isEmpty() || 2 * strip > jmin (width, height) - 2 * foamInsetMM)
            continue;

        std::vector<Area> places;
        addStrips (places, width, height, strip);
        addPads (places, width, height, strip, pitch);

        for (const auto& place : places)
            if (upper.holds (place) && lower.holds (place))
                outline.addRectangle (place.toFloat());
    }

    return outline;
}

Path toPath (const Area& area)
{
    Path path;
    path.addRectangle (area.toFloat());
    return path;
}
}

std::vector<KelvaneAssemblyPiece> stackPapercutLayers (const std::vector<KelvaneAssemblyPiece>& layers, double width,
                                                       double height, double spacerMM, const FillType& frameFill,
                                                       std::vector<KelvaneBoxLayerRange>* gaps)
{
    if (layers.empty() || ! (width > 0 && height > 0))
        return {};

    const auto spacer = jlimit (1.0, 20.0, spacerMM);
    const auto border = jlimit (8.0, 20.0, 0.08 * jmin (width, height));
    const auto outer = Area (width, height).expanded (border);

    std::vector<KelvaneAssemblyPiece> pieces { { flatPiece, toPath (outer), {}, backCard, 0, backCardMM } };
    auto z = backCardMM;
    PaperMask lower {};

    for (const auto& layer : layers)
    {
        auto upper = rasterizeOutlineMask (layer.outline, width, height);

        if (&layer != &layers.front())
        {
            if (const auto outline = spacerOutline (upper, lower, width, height); ! outline.isEmpty())
                pieces.push_back ({ flatPiece, outline, {}, foam, z, z + spacer });

            if (gaps != nullptr)
                gaps->push_back ({ z, z + spacer, getStripWidth (width, height) + 1.5 });

            z += spacer;
        }

        pieces.push_back ({ flatPiece, layer.outline, layer.engraving, layer.fill, z, z + paperMM });
        z += paperMM;
        lower = std::move (upper);
    }

    const auto frameTop = (double) layers.size() * (spacer + paperMM) + backCardMM + frameAbovePaperMM;

    for (const auto& bar : { outer.withHeight (border), outer.withY (height).withHeight (border),
                             Area (-border, 0, border, height), Area (width, 0, border, height) })
        pieces.push_back ({ frameBar, toPath (bar), {}, frameFill, backCardMM, frameTop });

    return pieces;
}
}
