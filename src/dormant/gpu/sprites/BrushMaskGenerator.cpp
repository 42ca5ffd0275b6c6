#include "dormant/gpu/sprites/BrushMaskGenerator.h"

#include "dormant/effects/records/StoredRecords.h"
#include "dormant/gpu/sprites/SpriteList.h"
#include "framework/image/PixelArea.h"

namespace
{
constexpr float faintestOpacity = 0.01f, sizeShare = 0.75f, sizeSpread = 0.2f;
constexpr int strokeVersion = 256;

CriticalSection paintingLock;

String getStrokeKey (size_t index) { return "Stroke_" + String (index); }

/** Takes two random numbers. Null for a dab too small to see. */
std::unique_ptr<Sprite> makeDab (const BrushStrokePoint& point, const SpriteSheet& sheet, Random& random)
{
    const auto entry = (int) (random.nextFloat() * (float) sheet.entries.size());
    const auto size = sheet.getDabSize (entry, { point.size * sizeShare, point.size * sizeShare });
    const auto scale = 1 + sizeSpread * random.nextFloat();

    auto dab = std::make_unique<Sprite>();
    dab->setSheetEntry (sheet, entry);
    dab->setSize (size.x * scale, size.y * scale);
    dab->setPosition (point.x - dab->size.x / 2, std::trunc (point.y) - dab->size.y / 2);
    dab->setOpacity (point.opacity);
    dab->setAngle (point.angle + MathConstants<float>::halfPi);
    dab->colour1 = { 255, 255, 255, 255 };
    return dab->size.x >= 1 && dab->size.y >= 1 ? std::move (dab) : nullptr;
}
} // namespace

BrushMaskGenerator::BrushMaskGenerator (const SxFloatPlane* field)
    : directionField (field)
{
}

void BrushMaskGenerator::setDabSheet (std::unique_ptr<SpriteSheet> sheet)
{
    renderer = sheet != nullptr ? std::make_unique<SpriteRenderer> (SpriteSheetList ({ sheet.get() })) : nullptr;
    dabSheet = std::move (sheet);
    canvas = nullptr;
}

void BrushMaskGenerator::beginCanvas (const SxImageAlphaByte& start)
{
    canvas = makeRef<SxImageRgbaBytes> (start.width, start.height);
    canvas->fill ({ 255, 255, 255, 255 });
    canvas->insertChannel (start, 0);

    if (renderer != nullptr)
        renderer->render (*canvas, {}, true, canvas.get(), true, false, false);
}

float BrushMaskGenerator::getDirection (float x, float y, const SxImageAlphaByte& mask) const
{
    if (directionField == nullptr || directionField->getNumPixels() == 0 || ! std::isfinite (x + y))
        return 0;

    const auto cell = [] (float place, int pixels, int cells)
    { return (int) ((int64) jlimit (0.0f, pixels - 1.0f, place) * cells / pixels); };
    return directionField->getRowPointer (
        cell (y, mask.height, directionField->height))[cell (x, mask.width, directionField->width)];
}

SxRect BrushMaskGenerator::paint (const BrushStroke& stroke)
{
    if (renderer == nullptr)
        return kUnsetRect;

    SpriteList dabs;

    for (auto& point : stroke.points)
        if (point.opacity > faintestOpacity)
            if (auto dab = makeDab (point, *dabSheet, random))
                dabs.sprites.push_back (std::move (dab));

    const auto sprites = dabs.getSprites();
    renderer->render (*canvas, sprites, true, nullptr, false, false, stroke.erase);
    return SpriteRenderer::getDirtyRect (sprites, *canvas);
}

void BrushMaskGenerator::copyCoverage (SxImageAlphaByte& mask, const SxRect& rect) const
{
    for (auto y = (int) rect.top; y <= (int) rect.bottom; ++y)
        for (auto x = (int) rect.left; x <= (int) rect.right; ++x)
            mask.getRowPointer (y)[x] = canvas->getRowPointer (y)[x].alpha;
}

void BrushMaskGenerator::addDab (const SxPoint& place, SxImageAlphaByte& mask, float size, float opacity, bool erase,
                                 SxRect& dirtyRect)
{
    const ScopedLock lock (paintingLock);
    dirtyRect = kUnsetRect;

    if (mask.width < 1 || mask.height < 1)
        return;

    if (canvas == nullptr || canvas->width != mask.width || canvas->height != mask.height)
        beginCanvas (mask);

    if (opacity > faintestOpacity)
    {
        const auto x = std::trunc (place.x), y = std::trunc (place.y);
        currentStroke.points.push_back ({ x, y, size * sizeShare, getDirection (x, y, mask), opacity });
        currentStroke.erase = erase;
        dirtyRect = paint ({ { currentStroke.points.back() }, erase });
    }

    dirtyRect.clipTo (wholeRect (mask.width, mask.height));
    copyCoverage (mask, dirtyRect);
}

void BrushMaskGenerator::endStroke()
{
    strokes.push_back (currentStroke);
    currentStroke.points.clear();
}

void BrushMaskGenerator::renderMask (SxImageAlphaByte& mask, bool fillWhite)
{
    std::fill_n (mask.pixels, (size_t) mask.width * (size_t) mask.height, (uint8) (fillWhite ? 255 : 0));
    beginCanvas (mask);
    random.setSeed (0);

    for (auto& stroke : strokes)
        paint (stroke);

    copyCoverage (mask, wholeRect (mask.width, mask.height));
}

int BrushMaskGenerator::rescaleStrokes (const SxPoint& newSize, const SxPoint& oldSize, int fitMode)
{
    for (auto& stroke : strokes)
    {
        for (auto& point : stroke.points)
        {
            // A dab stays round: stretched, it takes the larger ratio, and it is not centred.
            SxPoint place (point.x, point.y), size (point.size, 0);
            place.scaleForFit (newSize, oldSize, fitMode);
            size.scaleForFit (newSize, oldSize, fitMode == 1 ? 2 : fitMode == 4 ? 3 : fitMode);
            point = { place.x, place.y, size.x, point.angle, point.opacity };
        }
    }

    return (int) strokes.size();
}

void BrushMaskGenerator::save (SxPropertySet& set, const String&) const
{
    set.setIntValue ("StrokeCount", (int) strokes.size());

    for (size_t i = 0; i < strokes.size(); ++i)
    {
        MemoryOutputStream block;

        for (int value : { strokeVersion, strokes[i].erase ? 1 : 0, (int) strokes[i].points.size() })
            block.writeInt (value);

        for (auto& point : strokes[i].points)
            for (auto value : { point.x, point.y, point.size, point.angle, point.opacity })
                block.writeFloat (value);

        set.setValue (getStrokeKey (i), block.getMemoryBlock().toBase64Encoding());
    }
}

void BrushMaskGenerator::load (const SxPropertySet& set, const String&)
{
    strokes.assign ((size_t) readCount (set, "StrokeCount"), {});

    for (size_t i = 0; i < strokes.size(); ++i)
    {
        MemoryInputStream block (decodeBlock (set.getValue (getStrokeKey (i))));
        block.readInt(); // the version
        strokes[i].erase = block.readInt() != 0;
        strokes[i].points.resize ((size_t) readCount (block, 5 * sizeof (float)));

        for (auto& point : strokes[i].points)
            for (auto* value : { &point.x, &point.y, &point.size, &point.angle, &point.opacity })
                *value = readFloat (block);
    }
}
