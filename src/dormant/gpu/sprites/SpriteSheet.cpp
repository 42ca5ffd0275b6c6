#include "dormant/gpu/sprites/SpriteSheet.h"

#include "dormant/effects/colour/ColourSpaces.h"
#include "dormant/effects/records/StoredRecords.h"
#include "framework/core/OutsideText.h"

namespace
{
juce::Rectangle<int> getPixels (const SxRect& rect)
{
    return { (int) rect.left, (int) rect.top, jmax (0, (int) (rect.right - rect.left + 1)),
             jmax (0, (int) (rect.bottom - rect.top + 1)) };
}

/** One that lies beside the atlas, or is none at all, comes to hold no pixel. */
SxRect cutToAtlas (const SxRect& rect, const SxImageRgbaBytes& atlas)
{
    const SxRect cut (std::max (rect.left, 0.0f), std::max (rect.top, 0.0f), std::min (rect.right, atlas.width - 1.0f),
                      std::min (rect.bottom, atlas.height - 1.0f));
    return cut.left <= cut.right && cut.top <= cut.bottom ? cut : SxRect (0, 0, -1, -1);
}

/** The first byte weights the other three. */
SxRgbaPixel getAverageColour (const SxImageRgbaBytes& atlas, juce::Rectangle<int> area)
{
    int64 weights = 0, sums[3] = {};

    for (int y = area.getY(); y < area.getBottom(); ++y)
    {
        for (int x = area.getX(); x < area.getRight(); ++x)
        {
            const auto pixel = atlas.getRowPointer (y)[x];
            weights += pixel.alpha;
            sums[0] += pixel.red * pixel.alpha / 255;
            sums[1] += pixel.green * pixel.alpha / 255;
            sums[2] += pixel.blue * pixel.alpha / 255;
        }
    }

    if (weights == 0)
        return {};

    const auto mean = [&] (int channel) { return (uint8) (sums[channel] * 255 / weights); };
    return { (uint8) (weights / ((int64) area.getWidth() * area.getHeight())), mean (0), mean (1), mean (2) };
}

SpriteSheetEntry readEntry (const SxPropertySet& list, const String& prefix, float scale)
{
    const auto scaled = [&] (const char* key) { return readFloat (list, prefix + key) * scale; };
    const auto x = scaled ("x"), y = scaled ("y");

    return { list.getValue (prefix + "name"),
             { x, y, x + scaled ("width") - 1, y + scaled ("height") - 1 },
             readFloat (list, prefix + "strokeWidthScale", 1) };
}
} // namespace

SpriteSheet::~SpriteSheet() { giveImageBack(); }

void SpriteSheet::giveImageBack()
{
    if (image != nullptr && ! ownsImage && convertsByteOrder)
        image->convertRgbaToArgbOrder();
}

void SpriteSheet::setImage (SxRef<SxImageRgbaBytes> atlas, bool convert)
{
    image = std::move (atlas);

    if (convert && image != nullptr)
        image->convertArgbToRgbaOrder();
}

void SpriteSheet::addEntry (SpriteSheetEntry entry, int number)
{
    if (image == nullptr)
        return;

    entry.rect = cutToAtlas (entry.rect, *image);
    const auto pixels = getPixels (entry.rect);
    entry.firstIndex = 6 * number;
    entry.averageColour = getAverageColour (*image, pixels);
    colourToLab (entry.averageColour, entry.averageLab);
    entries.push_back (std::move (entry));

    const auto uv = getEntryTexCoords ((int) entries.size() - 1);
    const auto w = (float) pixels.getWidth(), h = (float) pixels.getHeight();
    quadVertices.insert (
        quadVertices.end(),
        { { 0, 0, uv[0], uv[1] }, { w, 0, uv[2], uv[3] }, { w, h, uv[4], uv[5] }, { 0, h, uv[6], uv[7] } });

    for (int corner : { 0, 1, 2, 2, 3, 0 })
        quadIndices.push_back (4 * number + corner);
}

void SpriteSheet::loadFromPlist (SxRef<SxImageRgbaBytes> atlas, const String& plistText, float scale)
{
    giveImageBack();
    entries.clear();
    quadVertices.clear();
    quadIndices.clear();
    image = std::move (atlas);

    SxPropertySet list;

    if (const auto xml = parseXmlText (plistText))
        list.restoreFromPlist (*xml);

    for (int i = 0, count = readCount (list, "count"); i < count; ++i)
        addEntry (readEntry (list, String (i + 1) + "_", scale), i);

    if (convertsByteOrder && image != nullptr)
        image->convertArgbToRgbaOrder();
}

const SpriteSheetEntry* SpriteSheet::getEntry (int i) const
{
    return image != nullptr && isPositiveAndBelow (i, entries.size()) ? &entries[(size_t) i] : nullptr;
}

QuadTexCoords SpriteSheet::getEntryTexCoords (int i) const
{
    const auto* entry = getEntry (i);

    if (entry == nullptr)
        return {};

    const auto s0 = entry->rect.left / (float) image->width, t0 = entry->rect.top / (float) image->height;
    const auto s1 = entry->rect.right / (float) image->width, t1 = entry->rect.bottom / (float) image->height;
    return { s0, t0, s1, t0, s1, t1, s0, t1 };
}

SxPoint SpriteSheet::getDabSize (int i, const SxPoint& maxSize) const
{
    const auto* entry = getEntry (i);

    if (entry == nullptr || getPixels (entry->rect).isEmpty())
        return {};

    const auto aspect = getPixels (entry->rect).toFloat().getAspectRatio();

    return aspect < 1 ? SxPoint (maxSize.y * aspect * entry->strokeWidthScale, maxSize.y)
                      : SxPoint (maxSize.x * entry->strokeWidthScale, maxSize.x / aspect);
}

float SpriteSheet::getSmallestDabSide (const SxPoint& maxSize) const
{
    float smallest = 50000;

    for (int i = 0; i < (int) entries.size(); ++i)
    {
        const auto size = getDabSize (i, maxSize);
        smallest = jmin (smallest, size.x, size.y);
    }

    return smallest;
}

SxRef<SxImageRgbaBytes> SpriteSheet::createEntryImage (int i) const
{
    const auto* entry = getEntry (i);

    if (entry == nullptr)
        return {};

    const auto pixels = getPixels (entry->rect);
    auto picture = makeRef<SxImageRgbaBytes> (pixels.getWidth(), pixels.getHeight());
    picture->copyRegionFrom (*image, entry->rect, {});
    return picture;
}

void SpriteSheet::rescaleEntries (int newWidth, int newHeight)
{
    if (image == nullptr)
        return;

    for (auto& entry : entries)
    {
        const auto x = (float) newWidth / (float) image->width, y = (float) newHeight / (float) image->height;
        auto& rect = entry.rect;

        if (! getPixels (rect).isEmpty())
            rect = { rect.left * x, rect.top * y, rect.right * x, rect.bottom * y };
    }
}
