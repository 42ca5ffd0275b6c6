#include "engine/design/KelvaneDesign.h"
#include "engine/design/StretchedPlacement.h"
#include "framework/core/Numbers.h"

namespace
{
constexpr double largestSideMM = 10000.0;

void forEachBridge (KelvaneTextSheet& sheet, const std::function<void (KelvaneBridge&)>& change)
{
    for (auto* list : { &sheet.bridges, &sheet.setAsideBridges })
        std::for_each (list->begin(), list->end(), change);
}

void transformPaths (KelvaneSheetResult& result, const AffineTransform& transform)
{
    for (auto* path : { &result.outline, &result.engraving, &result.automaticBridgeMaterial,
                        &result.drawnBridgeMaterial, &result.loosePieces })
        path->applyTransform (transform);
}
} // namespace

//==============================================================================
void KelvaneDesign::scaleTo (double newWidthMM, double newHeightMM, KelvaneSheetResult* result)
{
    const auto isSize = [] (double mm) { return mm >= 1 && mm <= largestSideMM; };

    if (! isSize (newWidthMM) || ! isSize (newHeightMM))
        return;

    const auto factorX = newWidthMM / widthMM;
    const auto factorY = newHeightMM / heightMM;

    if (std::abs (factorX - 1) <= 0.000001 && std::abs (factorY - 1) <= 0.000001)
        return;

    widthMM = newWidthMM;
    heightMM = newHeightMM;

    const auto factor = jmin (factorX, factorY);

    for (auto* mm : { &textSheet.borderLeftMM, &textSheet.borderTopMM, &textSheet.borderRightMM,
                      &textSheet.borderBottomMM, &textSheet.bridgeMM })
        *mm *= factor;

    textSheet.scale /= factor;
    clearMaterialCache();

    const auto stretch = AffineTransform::scale ((float) factorX, (float) factorY);
    sheetOutline.applyTransform (stretch);

    if (result != nullptr)
        transformPaths (*result, stretch);
}

void KelvaneDesign::flip (bool horizontal, KelvaneSheetResult* result)
{
    const auto flipBridge = [horizontal] (KelvaneBridge& bridge)
    {
        auto& end1 = horizontal ? bridge.x1 : bridge.y1;
        auto& end2 = horizontal ? bridge.x2 : bridge.y2;
        end1 = 1 - end1;
        end2 = 1 - end2;
    };

    for (auto& item : items)
    {
        auto& flag = horizontal ? item.flipX : item.flipY;
        auto& centre = horizontal ? item.placement.center.x : item.placement.center.y;
        flag = ! flag;
        centre = 1 - centre;
        item.placement.orientation = -item.placement.orientation;
        item.placement.updateCorners();
    }

    forEachBridge (textSheet, flipBridge);

    for (auto& opening : textSheet.openings)
    {
        if (horizontal)
            opening.x = 1 - (opening.x + opening.w);
        else
            opening.y = 1 - (opening.y + opening.h);
    }

    if (horizontal)
    {
        paperFlipX = ! paperFlipX;
        std::swap (textSheet.borderLeftMM, textSheet.borderRightMM);
    }
    else
    {
        paperFlipY = ! paperFlipY;
        std::swap (textSheet.borderTopMM, textSheet.borderBottomMM);
    }

    if (result != nullptr)
    {
        transformPaths (*result, horizontal ? AffineTransform::scale (-1, 1).translated ((float) widthMM, 0)
                                            : AffineTransform::scale (1, -1).translated (0, (float) heightMM));
        std::for_each (result->solvedBridges.begin(), result->solvedBridges.end(), flipBridge);
    }
}

void KelvaneDesign::transformLayout (Point<float> scale, Point<float> pivot, Point<float> offset)
{
    const auto mapX = [&] (float x) { return (x - pivot.x) * scale.x + pivot.x + offset.x; };
    const auto mapY = [&] (float y) { return (y - pivot.y) * scale.y + pivot.y + offset.y; };

    for (auto& item : items)
        stretchPlacement (item.placement, scale, pivot, offset);

    forEachBridge (textSheet,
                   [&] (KelvaneBridge& bridge)
                   {
                       bridge.x1 = mapX (bridge.x1);
                       bridge.y1 = mapY (bridge.y1);
                       bridge.x2 = mapX (bridge.x2);
                       bridge.y2 = mapY (bridge.y2);
                   });

    for (auto& opening : textSheet.openings)
    {
        const Rectangle<float> box (Point<float> (mapX (opening.x), mapY (opening.y)),
                                    Point<float> (mapX (opening.x + opening.w), mapY (opening.y + opening.h)));
        opening.x = box.getX();
        opening.y = box.getY();
        opening.w = box.getWidth();
        opening.h = box.getHeight();
    }
}

KelvaneDesign KelvaneDesign::fromTextDesign (const KelvaneTextDesign& text, double widthMM, double heightMM,
                                             Colour colour)
{
    KelvaneDesign design;
    design.widthMM = widthMM;
    design.heightMM = heightMM;
    design.colour = colour;
    design.fullSheet = text.textSheet.cutout;
    design.textSheet = text.textSheet;
    design.textSheet.isSheet = true;
    design.textSheet.openings.clear();

    KelvaneDesignItem lettering; // text by default; laying out a sample first would need fonts, on any thread
    lettering.textDesign = text;
    lettering.placement = text.placement;
    lettering.subtract = text.textSheet.cutout;
    lettering.outline = text.outline;
    lettering.outline.applyTransform (KelvaneTextDesign::getFrameToUnitBox());
    design.items.push_back (std::move (lettering));

    for (const auto& opening : text.textSheet.openings)
    {
        auto item = makeDesignItem (KelvaneDesignItem::shapeItem, widthMM, heightMM);
        item.name = "Opening";
        item.subtract = true;
        item.setShape (opening.ellipse ? 3 : 2);
        item.placement.center = { opening.x + opening.w * 0.5f, opening.y + opening.h * 0.5f };
        item.placement.scale = { opening.w, opening.h };
        item.placement.updateCorners();
        design.items.push_back (std::move (item));
    }

    return design;
}

//==============================================================================
bool KelvaneDesign::equals (const KelvaneDesign& other) const
{
    const auto settings = [] (const KelvaneDesign& d)
    {
        const auto& t = d.textSheet;
        return std::tie (d.widthMM, d.heightMM, d.fullSheet, d.wood, d.colour, d.paperFlipX, d.paperFlipY, d.useWood,
                         d.grainHorizontal, d.surfaceSeed, d.surfaceStrength, d.tintStrength, t.autoSupports,
                         t.supportPattern, t.borderLeftMM, t.borderTopMM, t.borderRightMM, t.borderBottomMM, t.bridgeMM,
                         t.bridges, t.setAsideBridges);
    };

    return settings (*this) == settings (other) && sheetOutline == other.sheetOutline
           && std::equal (items.begin(), items.end(), other.items.begin(), other.items.end(),
                          [] (auto& a, auto& b) { return a.equals (b); });
}

bool KelvaneDesign::hasGeneratedItem() const
{
    return std::any_of (items.begin(), items.end(), [] (auto& item) { return item.generated != 0; });
}

//==============================================================================
void KelvaneDesign::saveToPropertySet (PropertySet& set) const
{
    const bool woodIsMissing = missingWood.isNotEmpty();

    textSheet.writeProperties (set);
    set.setValue ("DesignWidthMM", generalNumber (widthMM, 15));
    set.setValue ("DesignHeightMM", generalNumber (heightMM, 15));
    set.setValue ("DesignFullSheet", fullSheet);
    set.setValue ("DesignColor", colour.toString());
    set.setValue ("DesignWood", woodIsMissing ? missingWood : wood);
    set.setValue ("DesignPaperFlipX", paperFlipX);
    set.setValue ("DesignPaperFlipY", paperFlipY);
    set.setValue ("DesignUseWood", woodIsMissing ? missingUseWood : useWood);
    set.setValue ("DesignGrainHorizontal", grainHorizontal);
    set.setValue ("DesignSurfaceSeed", surfaceSeed);
    set.setValue ("DesignSurfaceStrength", generalNumber (surfaceStrength, 6));
    set.setValue ("DesignTintStrength", generalNumber (tintStrength, 6));
}

void KelvaneDesign::loadFromPropertySet (const PropertySet& set)
{
    const auto readNumber = [&set] (const String& key, double defaultValue)
    { return finiteNumber (set.getValue (key), defaultValue); };

    textSheet.readProperties (set);
    textSheet.isSheet = true;
    widthMM = jlimit (1.0, largestSideMM, readNumber ("DesignWidthMM", 297));
    heightMM = jlimit (1.0, largestSideMM, readNumber ("DesignHeightMM", 210));

    const auto storedWood = set.getValue ("DesignWood");
    const auto storedUseWood = set.getBoolValue ("DesignUseWood");
    wood.clear();
    woodImage = {};

    if (! setWood (storedWood))
    {
        missingWood = storedWood;
        missingUseWood = storedUseWood;
    }

    useWood = storedUseWood && woodImage.isValid();
    grainHorizontal = set.getBoolValue ("DesignGrainHorizontal");
    surfaceStrength = (float) jlimit (0.0, 1.0, readNumber ("DesignSurfaceStrength", 0));
    surfaceSeed = set.getIntValue ("DesignSurfaceSeed");
    paperFlipX = set.getBoolValue ("DesignPaperFlipX");
    paperFlipY = set.getBoolValue ("DesignPaperFlipY");
    fullSheet = set.getBoolValue ("DesignFullSheet", true);
    colour = Colour::fromString (set.getValue ("DesignColor", "ffad824e"));
    items.clear();

    // Older projects tint the wood with a colour of its own.
    const bool isOlder = ! set.containsKey ("DesignTintStrength");
    tintStrength =
        (float) jlimit (0.0, 1.0, readNumber (isOlder ? "DesignPaperTintStrength" : "DesignTintStrength", 0));

    if (isOlder && useWood && tintStrength > 0)
        colour = Colour::fromString (set.getValue ("DesignPaperTintColor", "ffffffff")).withAlpha ((uint8) 255);
}
