#include "engine/render/basics/TableTexture.h"

#include "engine/render/basics/Hashes.h"

namespace KelvaneAssemblyRender
{
namespace
{
/** The two texels that a coordinate lies between. */
struct WrappedPlace
{
    WrappedPlace (double coordinate, int size)
    {
        const auto wrapped = coordinate - (double) floorToInt (coordinate / size) * size;
        const auto whole = (int) wrapped;
        first = (size_t) (isPositiveAndBelow (whole, size) ? whole : 0);
        second = first + 1 < (size_t) size ? first + 1 : 0;
        share = wrapped - whole;
    }

    size_t first, second;
    double share;
};
}

TableTexture::TableTexture (const Image& picture, const Rgb& plainColour)
    : width (picture.getWidth())
    , height (picture.getHeight())
    , colourWithoutPicture (StoredRgb (plainColour).get())
{
    if (picture.isValid())
    {
        pixels.resize ((size_t) width * (size_t) height);
        pixels.store (picture, 0);
    }
}

Rgb TableTexture::sampleWrapped (double x, double y) const
{
    if (width == 0)
        return colourWithoutPicture;

    const WrappedPlace across (x, width), down (y, height);
    const auto upper = down.first * (size_t) width, lower = down.second * (size_t) width;
    return bilinear (pixels[upper + across.first], pixels[upper + across.second], pixels[lower + across.first],
                     pixels[lower + across.second], across.share, down.share);
}

Rgb TableTexture::samplePlanks (const PlankStyle& style, double alongMM, double acrossMM) const
{
    const auto inRows = acrossMM / style.width + 1000;
    const auto row = (uint32) floorToInt (inRows);
    const auto across = frac (inRows) * style.width;

    const auto plankLength = saltedUnit (row, 0x5e424d7c) * style.lengthRange + style.shortest;
    const auto inPlanks = (saltedUnit (row, 0xb3f15c04) * plankLength + alongMM + 6000) / plankLength;
    const auto along = frac (inPlanks);
    const auto plank = hashMix (((uint32) floorToInt (inPlanks) * 0xf6634593 + row * goldenStep) ^ 0xb4437a18);

    const auto x = (toUnit (plank) * 3000 + across) * style.texelsPerMm;
    const auto y = (saltedUnit (plank, 0xa819c716) * 3000 + alongMM) * style.texelsPerMm;
    const bool turnedOver = plank % 2 != 0;

    const auto tone = style.darkestTone + style.toneRange * saltedUnit (plank, 0xcba085e0);
    const auto ends = 1 - style.endDepth * bell (jmin (along, 1 - along) * plankLength, style.endWidthSquared);
    const auto sides = 1 - style.sideDepth * bell (jmin (across, style.width - across), style.sideWidthSquared);
    return sampleWrapped (turnedOver ? -x : x, y) * (ends * sides * tone);
}
}
