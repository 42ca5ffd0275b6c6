#include "engine/design/KelvaneDesignItem.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "framework/core/Numbers.h"

#include <cstring>

namespace
{
constexpr float smallestScale = 0.00001f;
constexpr float presetOpenings[] = { 0.85f, 0.65f, 0.4f }; // frame presets 2, 3 and 4

void multiplyScale (SxPlacement& placement, double factorX, double factorY)
{
    placement.scale.x = jmax (smallestScale, (float) (placement.scale.x * factorX));
    placement.scale.y = jmax (smallestScale, (float) (placement.scale.y * factorY));
    placement.updateCorners();
}

bool isUnitBox (Rectangle<float> r)
{
    const auto near = [] (float a, float b) { return std::abs (a - b) <= 0.001f; };
    return near (r.getX(), 0) && near (r.getY(), 0) && near (r.getWidth(), 1) && near (r.getHeight(), 1);
}

/** An empty path when one of the sides is 0. */
Path fittedIntoUnitBox (const Path& path)
{
    const auto bounds = path.getBounds();

    if (bounds.isEmpty())
        return {};

    auto fitted = path;
    fitted.applyTransform (AffineTransform::translation (-bounds.getX(), -bounds.getY())
                               .scaled (1.0f / bounds.getWidth(), 1.0f / bounds.getHeight()));
    return fitted;
}

/** A rotation is saved as a number for people and as its bits, which give it back exactly. */
double readRotation (const PropertySet& set)
{
    const auto rotation = finiteNumber (set.getValue ("DesignRotation"), 0);

    if (! set.containsKey ("DesignRotationBits"))
        return rotation;

    const auto bits = set.getValue ("DesignRotationBits").getHexValue64();
    double exact;
    std::memcpy (&exact, &bits, sizeof (exact));
    return std::abs (exact - rotation) < 0.000001 ? exact : rotation;
}
} // namespace

//==============================================================================
KelvaneDesignItem makeDesignItem (int type, double widthMM, double heightMM)
{
    KelvaneDesignItem item;
    const auto size = 0.3f * (float) jmin (widthMM, heightMM);
    item.type = type;
    item.placement.center = { 0.5f, 0.5f };
    item.placement.scale = { (float) (size / widthMM), (float) (size / heightMM) };

    switch (type)
    {
        case KelvaneDesignItem::text:
        {
            item.textDesign.text = "Kelvane";
            item.textDesign.fontName = Font::getDefaultSansSerifFontName();
            item.updateTextOutline();

            const auto bounds = item.textDesign.outline.getBounds();
            const auto proportion = bounds.getWidth() > 0 ? bounds.getHeight() / bounds.getWidth() : 0.3f;
            item.placement.scale = { 0.65f, (float) (widthMM * 0.65 * proportion / heightMM) };
            break;
        }

        case KelvaneDesignItem::shapeItem:
            item.name = "Shape";
            item.setShape (2);
            break;

        case KelvaneDesignItem::clipArt:
            item.name = "Clip Art";
            item.setShape (3);
            break;

        case KelvaneDesignItem::bezierPlaceholder: item.name = "Bezier (placeholder)"; break;
        case KelvaneDesignItem::imagePlaceholder: item.name = "Image (placeholder)"; break;
        default: break;
    }

    item.placement.updateCorners();
    return item;
}

void KelvaneDesignItem::updateTextOutline()
{
    const auto bounds = outline.getBounds();

    if (! bounds.isEmpty() && ! isUnitBox (bounds))
        multiplyScale (placement, bounds.getWidth(), bounds.getHeight());

    textDesign.buildTextPath();
    outline = fittedIntoUnitBox (textDesign.outline);

    if (! outline.isEmpty())
        lastTextBounds = textDesign.outline.getBounds();
}

void KelvaneDesignItem::modifyTextDesign (const std::function<void (KelvaneTextDesign&)>& edit)
{
    if (edit == nullptr)
        throw std::bad_function_call();

    textDesign.buildTextPath();

    // Text typed into an emptied field gets the size of what stood there.
    if (! textDesign.outline.isEmpty())
        lastTextBounds = textDesign.outline.getBounds();

    const auto before = lastTextBounds;
    edit (textDesign);
    updateTextOutline();
    const auto after = textDesign.outline.getBounds();

    if (! before.isEmpty() && ! after.isEmpty())
        multiplyScale (placement, (double) after.getWidth() / before.getWidth(),
                       (double) after.getHeight() / before.getHeight());
}

//==============================================================================
bool KelvaneDesignItem::isBasicShape() const
{
    return (type == shapeItem || type == clipArt) && shapeAsset.isEmpty() && shape >= 1 && shape <= 4;
}

void KelvaneDesignItem::setShape (int number)
{
    shapeAsset.clear();
    shape = number;
    engrave.clear();
    separateOpeningSize = false;
    frameEnabled = number == 4;
    openingWidth = openingHeight = number == 4 ? 0.625f : 0.65f;
    openingOffsetX = openingOffsetY = 0;
    cornerRoundness = number == 1 ? 0.1875f : 0.0f;
    rebuildShapeOutline();
}

int KelvaneDesignItem::getFramePreset() const
{
    if (! frameEnabled)
        return 1;

    if (openingOffsetX == 0 && openingOffsetY == 0 && openingWidth == openingHeight)
        for (int i = 0; i < 3; ++i)
            if (openingWidth == presetOpenings[i])
                return i + 2;

    return 5;
}

void KelvaneDesignItem::setFramePreset (int preset)
{
    frameEnabled = preset != 1;

    if (preset >= 2 && preset <= 4)
    {
        separateOpeningSize = false;
        openingWidth = openingHeight = presetOpenings[preset - 2];
        openingOffsetX = openingOffsetY = 0;
    }

    rebuildShapeOutline();
}

void KelvaneDesignItem::rebuildShapeOutline()
{
    if (! isBasicShape())
    {
        outline = makeShapePath (shape);
        outline.scaleToFit (0, 0, 1, 1, false);
        return;
    }

    const auto corner = jlimit (0.0f, 1.0f, cornerRoundness) * 0.5f;
    const bool isEllipse = shape >= 3;

    const auto addShape = [&] (Rectangle<float> box, float cornerSize)
    {
        if (isEllipse)
            outline.addEllipse (box);
        else if (corner > 0)
            outline.addRoundedRectangle (box, cornerSize);
        else
            outline.addRectangle (box);
    };

    outline.clear();
    outline.setUsingNonZeroWinding (false);
    addShape ({ 1, 1 }, corner);

    if (! frameEnabled)
        return;

    const auto w = jlimit (0.05f, 0.95f, openingWidth);
    const auto h = jlimit (0.05f, 0.95f, openingHeight);
    const auto offsetX = jlimit (-1.0f, 1.0f, openingOffsetX);
    const auto offsetY = jlimit (-1.0f, 1.0f, openingOffsetY);
    auto marginX = (1 - w) * 0.45f, marginY = (1 - h) * 0.45f;

    // In a round shape the opening moves within a circle, so that it stays inside.
    if (isEllipse || corner > 0)
        marginX = marginY = (1 - jmax (w, h)) * 0.45f / jmax (1.0f, std::hypot (offsetX, offsetY));

    addShape ({ marginX * offsetX + (1 - w) * 0.5f, marginY * offsetY + (1 - h) * 0.5f, w, h }, jmin (w, h) * corner);
}

Path makeShapePath (int number)
{
    constexpr float size = 256;
    Path path;

    switch (number)
    {
        case 2: path.addRectangle (0, 0, size, size); break;
        case 3: path.addEllipse (0, 0, size, size); break;

        case 4:
            path.addEllipse (0, 0, size, size);
            path.addEllipse (48, 48, 160, 160);
            path.setUsingNonZeroWinding (false);
            break;

        case 5: path.addStar ({ 128, 128 }, 5, 54, 120); break;

        case 6:
            path.startNewSubPath (128, 244);
            path.cubicTo (110, 216, 0, 146, 0, 72);
            path.cubicTo (0, -10, 100, -24, 128, 48);
            path.cubicTo (156, -24, 256, -10, 256, 72);
            path.cubicTo (256, 146, 146, 216, 128, 244);
            path.closeSubPath();
            break;

        case 7:
            path.startNewSubPath (12, 244);
            path.cubicTo (-24, 80, 100, 0, 244, 12);
            path.cubicTo (256, 156, 176, 280, 12, 244);
            path.closeSubPath();
            break;

        case 8:
            path.startNewSubPath (0, size);
            path.lineTo (0, 128);
            path.cubicTo (0, -43, size, -43, size, 128);
            path.lineTo (size, size);
            path.closeSubPath();
            break;

        default: path.addRoundedRectangle (0, 0, size, size, 24); break;
    }

    return path;
}

//==============================================================================
AffineTransform KelvaneDesignItem::getTransformToSheet (double widthMM, double heightMM) const
{
    const AffineTransform flip (flipX ? -1.0f : 1.0f, 0, flipX ? 1.0f : 0.0f, //
                                0, flipY ? -1.0f : 1.0f, flipY ? 1.0f : 0.0f);
    return flip.followedBy (getQuadOnSheet (placement, widthMM, heightMM));
}

const Path& KelvaneDesignItem::getEffectiveOutline() const
{
    if (! silhouette)
        return outline;

    if (silhouetteSource != outline)
    {
        // Sheet paths are computed to a fraction of a millimetre, far too coarse for a unit box.
        auto enlarged = outline;
        enlarged.applyTransform (AffineTransform::scale (1000));
        silhouetteOutline = fillPathHoles (enlarged);
        silhouetteOutline.applyTransform (AffineTransform::scale (0.001f));
        silhouetteSource = outline;
    }

    return silhouetteOutline;
}

Path KelvaneDesignItem::getOutlineOnSheet (double widthMM, double heightMM) const
{
    if (type == bezierPlaceholder || type == imagePlaceholder)
        return {};

    auto path = getEffectiveOutline();
    path.applyTransform (getTransformToSheet (widthMM, heightMM));
    return path;
}

Path KelvaneDesignItem::getEngraveOnSheet (double widthMM, double heightMM) const
{
    if (type == bezierPlaceholder || type == imagePlaceholder || engrave.isEmpty())
        return {};

    auto path = engrave;
    path.applyTransform (getTransformToSheet (widthMM, heightMM));
    return path;
}

//==============================================================================
void KelvaneDesignItem::saveToPropertySet (PropertySet& set) const
{
    set.setValue ("DesignItemType", type);
    set.setValue ("DesignItemID", id);
    set.setValue ("DesignItemName", name);
    set.setValue ("DesignSubtract", subtract);
    set.setValue ("DesignVisible", visible);
    set.setValue ("DesignFlipX", flipX);
    set.setValue ("DesignFlipY", flipY);
    set.setValue ("DesignLockAspect", lockAspect);
    set.setValue ("DesignSilhouette", silhouette);

    if (engraveLayer)
        set.setValue ("DesignEngraveLayer", true);

    if (generated != 0)
        set.setValue ("DesignGenerated", generated);

    set.setValue ("DesignShapeAsset", shapeAsset);
    set.setValue ("DesignShape", shape);
    set.setValue ("DesignOutline", outlineText.update (outline, pathToTextOrNothing));
    set.setValue ("DesignEngrave", engraveText.update (engrave, pathToTextOrNothing));
    set.setValue ("DesignFrameEnabled", frameEnabled);
    set.setValue ("DesignSeparateOpeningSize", separateOpeningSize);

    const auto writeNumber = [&set] (const String& key, double value)
    { set.setValue (key, generalNumber (value, 15)); };

    writeNumber ("DesignOpeningWidth", openingWidth);
    writeNumber ("DesignOpeningHeight", openingHeight);
    writeNumber ("DesignOpeningOffsetX", openingOffsetX);
    writeNumber ("DesignOpeningOffsetY", openingOffsetY);
    writeNumber ("DesignCornerRoundness", cornerRoundness);
    writeNumber ("DesignX", placement.center.x);
    writeNumber ("DesignY", placement.center.y);
    writeNumber ("DesignW", placement.scale.x);
    writeNumber ("DesignH", placement.scale.y);

    int64 rotationBits;
    std::memcpy (&rotationBits, &placement.orientation, sizeof (rotationBits));
    set.setValue ("DesignRotation", generalNumber (placement.orientation, 17));
    set.setValue ("DesignRotationBits", String::toHexString (rotationBits));

    set.setValue ("DesignText", textDesign.text);
    set.setValue ("DesignFont", textDesign.fontName);
    set.setValue ("DesignStyle", textDesign.style);
    set.setValue ("DesignAlignment", textDesign.alignment);
    writeNumber ("DesignTracking", textDesign.letterSpacing);
    writeNumber ("DesignLines", textDesign.textSheet.lineSpacing);
}

void KelvaneDesignItem::loadFromPropertySet (const PropertySet& set, bool freshId)
{
    const auto readNumber = [&set] (const String& key, float defaultValue)
    { return finiteFloat (finiteNumber (set.getValue (key), defaultValue), (float) defaultValue); };

    type = jlimit (1, 5, set.getIntValue ("DesignItemType", 1));
    id = freshId ? String() : set.getValue ("DesignItemID");

    if (id.isEmpty())
        id = Uuid().toString();

    name = set.getValue ("DesignItemName", "Item");
    subtract = set.getBoolValue ("DesignSubtract");
    visible = set.getBoolValue ("DesignVisible", true);
    flipX = set.getBoolValue ("DesignFlipX");
    flipY = set.getBoolValue ("DesignFlipY");
    lockAspect = set.getBoolValue ("DesignLockAspect", true);
    shape = set.getIntValue ("DesignShape", 2);
    silhouette = set.getBoolValue ("DesignSilhouette");
    engraveLayer = set.getBoolValue ("DesignEngraveLayer") && ! subtract;
    generated = jlimit (0, 3, set.getIntValue ("DesignGenerated"));
    shapeAsset = set.getValue ("DesignShapeAsset");

    const auto usualOpening = shape == 4 ? 0.625f : 0.65f;
    frameEnabled = set.getBoolValue ("DesignFrameEnabled", shape == 4);
    separateOpeningSize = set.getBoolValue ("DesignSeparateOpeningSize");
    openingWidth = jlimit (0.05f, 0.95f, readNumber ("DesignOpeningWidth", usualOpening));
    openingHeight = jlimit (0.05f, 0.95f, readNumber ("DesignOpeningHeight", usualOpening));
    openingOffsetX = jlimit (-1.0f, 1.0f, readNumber ("DesignOpeningOffsetX", 0));
    openingOffsetY = jlimit (-1.0f, 1.0f, readNumber ("DesignOpeningOffsetY", 0));
    cornerRoundness = jlimit (0.0f, 1.0f, readNumber ("DesignCornerRoundness", shape == 1 ? 0.1875f : 0.0f));

    outline = outlineText.read (set.getValue ("DesignOutline"), pathFromText);
    engrave = engraveText.read (set.getValue ("DesignEngrave"), pathFromText);

    placement.center = { readNumber ("DesignX", 0.5f), readNumber ("DesignY", 0.5f) };
    placement.scale = { jmax (smallestScale, readNumber ("DesignW", 0.3f)),
                        jmax (smallestScale, readNumber ("DesignH", 0.3f)) };
    placement.orientation = readRotation (set);
    placement.updateCorners();

    textDesign.text = set.getValue ("DesignText");
    textDesign.fontName = set.getValue ("DesignFont");
    textDesign.style = jlimit (0, 3, set.getIntValue ("DesignStyle", 1));
    textDesign.alignment = jlimit (0, 2, set.getIntValue ("DesignAlignment", 1));
    textDesign.letterSpacing = readNumber ("DesignTracking", 0);
    textDesign.textSheet.lineSpacing = finiteNumber (set.getValue ("DesignLines"), 1.15);
}

bool KelvaneDesignItem::equals (const KelvaneDesignItem& other) const
{
    const auto settings = [] (const KelvaneDesignItem& i)
    {
        const auto& t = i.textDesign;
        return std::tie (i.id, i.name, i.type, i.subtract, i.engraveLayer, i.visible, i.flipX, i.flipY, i.lockAspect,
                         i.silhouette, i.generated, i.shapeAsset, i.shape, i.frameEnabled, i.separateOpeningSize,
                         i.openingWidth, i.openingHeight, i.openingOffsetX, i.openingOffsetY, i.cornerRoundness,
                         i.placement.center.x, i.placement.center.y, i.placement.scale.x, i.placement.scale.y,
                         i.placement.orientation, t.text, t.fontName, t.style, t.alignment, t.letterSpacing,
                         t.textSheet.lineSpacing);
    };

    return settings (*this) == settings (other) && outline == other.outline && engrave == other.engrave;
}
