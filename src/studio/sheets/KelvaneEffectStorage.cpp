#include "studio/sheets/KelvaneEffect.h"

#include "engine/design/SvgArtwork.h"
#include "framework/core/Numbers.h"
#include "framework/core/OutsideText.h"
#include "framework/core/SettingsFields.h"
#include "framework/core/SxPropertySet.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerStorage.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/looks/Palette.h"
#include "studio/sheets/SheetHost.h"

namespace
{
constexpr int layerVersion = 2; // read by nobody so far: older layers are known by the keys that they lack
constexpr int maximumCutoutItems = 256;
constexpr auto asMadeKey = "DesignAsMade";
constexpr double maximumShadowMM = 2.5;
constexpr float farthestPixel = 1.0e6f; // many hundred pages

double readNumber (const PropertySet& set, const String& key, double defaultValue)
{
    return finiteNumber (set.getValue (key), defaultValue);
}

constexpr KelvaneTextDesign::Keys letteringKeys { "KelvaneFont", "KelvaneFontStyle", "KelvaneTextAlignment",
                                                  "KelvaneLetterSpacing", 6 };

struct DirectionText
{
    static String write (int direction) { return String (direction); }
    static int read (const String& text) { return text.getIntValue() == 2 ? 2 : 1; }
};

template <typename Shadow, typename Visitor>
void visitFields (Shadow& shadow, const Visitor& visit)
{
    // Every member, so that the compiler sends whoever adds one here. What is visited is stored.
    [[maybe_unused]] auto& [shadowEnabled, shadowDirection, shadowSoftnessMM, shadowDistanceMM, shadowOpacity] = shadow;

    visit ("KelvaneShadowEnabled", shadow.shadowEnabled);
    visit ("KelvaneShadowDirection", shadow.shadowDirection, DirectionText());
    visit ("KelvaneShadowSoftnessMM", shadow.shadowSoftnessMM, 0, maximumShadowMM, 15);
    visit ("KelvaneShadowDistanceMM", shadow.shadowDistanceMM, 0, maximumShadowMM, 15);
    visit ("KelvaneShadowOpacity", shadow.shadowOpacity, 0, 1, 15);
}

String readableText (const Path& path) { return path.toString(); }

/** Whether a stored path can be what a build of the sheet has given: that is always readable, and cut to the sheet. */
bool isFromBuild (const Path& path, const String& text, const KelvaneDesign& sheet)
{
    constexpr float toleranceMM = 1;

    if (path.isEmpty())
        return text.isEmpty() || text == pathToText (path);

    const Rectangle<float> area ((float) sheet.widthMM, (float) sheet.heightMM);
    return area.expanded (toleranceMM).contains (path.getBounds());
}

String itemToText (const KelvaneDesignItem& item)
{
    SxPropertySet set;
    item.saveToPropertySet (set);
    const auto plist = set.createPlist();
    return plist != nullptr ? plist->toString (XmlElement::TextFormat().singleLine()) : String();
}
}

// Saving

void KelvaneEffect::saveToPropertySet (SxPropertySet& set, LayerSaveOptions options)
{
    // A preset leaves out what its user's page would change anyway.
    const bool buildOnLoad =
        kind == SheetKind::design
        && (rebuildPending || (options.presetFile && (lastBuildValid || ! design.textSheet.autoSupports)));

    SubLayer::saveToPropertySet (set, options);
    set.setIntValue ("KelvaneLayerVersion", layerVersion);
    set.setStringValue ("KelvaneArtworkID", artworkId);
    set.setIntValue ("KelvaneShape", shape);
    set.setStringValue ("KelvaneSVG", svgText);

    if (isBackground())
        saveBoard (set);

    traceSettings.saveToPropertySet (set);

    // The stencil settings of a Design sheet are those of its design.
    if (kind == SheetKind::design)
        saveDesignSheet (set, buildOnLoad);
    else
        lettering.textSheet.writeProperties (set);

    if (kind == SheetKind::designItem)
        designItem.saveToPropertySet (set);

    set.setStringValue ("KelvaneTraceSourceName", traceSourceName);
    set.setFloatValue ("KelvaneTraceRatio", tracedRatio);
    KelvaneTextDesign::visitFields (lettering, SettingsWriter<PropertySet> (set), letteringKeys);
    set.setStringValue ("KelvaneTextOutline", textOutlineText.update (lettering.outline, readableText));
    set.setStringValue ("KelvaneTextOutlineBinary", textOutlineData.update (lettering.outline, pathToText));
    set.setIntValue ("KelvaneLayerKind", (int) kind);
    set.setStringValue ("ArtworkPath", buildOnLoad ? String() : outlineText.update (outline, readableText));
    set.setStringValue ("ArtworkText", lettering.text);
    set.setColourValue ("FillColor", fillColour);
    set.setFloatValue ("ReferenceWidth", layerSize.x);
    set.setFloatValue ("ReferenceHeight", layerSize.y);
    sheetItem.saveToPropertySet (set);

    if (sourcePicture == nullptr || kind == SheetKind::image)
        return;

    auto* host = SheetHost::getInstance();

    if (options.undoSnapshot && host != nullptr)
    {
        host->addUndoImageAsset (sourceUri, sourcePicture);
        set.setStringValue ("KelvaneSourceAsset", sourceUri);
    }
    else if (options.packedLater)
    {
        savePictureLater (*sourcePicture, set, sourcePictureKey);
    }
    else
    {
        sourcePicture->saveToProperty (set, sourcePictureKey, false);
    }
}

void KelvaneEffect::saveBoard (SxPropertySet& set)
{
    deriveBackgroundSeed();
    updateBoardDesign().saveToPropertySet (set);
    set.setIntValue ("KelvaneCutoutItemCount", (int) cutoutItems.size());

    for (size_t i = 0; i < cutoutItems.size(); ++i)
        set.setStringValue ("KelvaneCutoutItem" + String (i), itemToText (cutoutItems[i]));

    visitFields (dropShadow, SettingsWriter<PropertySet> (set));
}

void KelvaneEffect::saveDesignSheet (SxPropertySet& set, bool buildOnLoad)
{
    design.saveToPropertySet (set);
    set.setBoolValue ("KelvaneMovableSheet", true);
    set.setBoolValue ("DesignBuildOnLoad", buildOnLoad);
    set.setStringValue ("DesignMaterial",
                        buildOnLoad ? String() : materialText.update (buildResult.outline, pathToText));
    set.setStringValue ("DesignMaterialEngrave",
                        buildOnLoad ? String() : engravingText.update (buildResult.engraving, pathToTextOrNothing));
    buildResult.saveBridgesToPropertySet (set, lastBuildValid);
    set.setStringValue ("DesignBoundary", boundaryText.update (design.sheetOutline, pathToTextOrNothing));
    set.setIntValue ("DesignComponents", buildResult.pieces);
    set.setIntValue ("DesignSupports", buildResult.supports);
    set.setStringValue ("DesignError", buildResult.error);
    set.setStringValue ("DesignWarning", buildResult.warning);

    if (asMade)
    {
        SxPropertySet made;
        asMade->saveToPropertySet (made);
        set.setPropertySetValue (asMadeKey, made);
    }
}

// Loading

void KelvaneEffect::loadFromPropertySet (SxPropertySet& set, LayerSaveOptions options)
{
    takePendingUpdate();
    shadow.clear();
    sourceImage = {};
    flattenedGroup = nullptr;

    dropShadow = {};
    visitFields (dropShadow, SettingsReader<PropertySet> (set));

    SubLayer::loadFromPropertySet (set, options);
    kind = (SheetKind) jlimit (0, (int) SheetKind::designItem, set.getIntValue ("KelvaneLayerKind", 1));
    collectPlacedItems();
    traceSettings.loadFromPropertySet (set);
    lettering.textSheet.readProperties (set);
    textSheetKey.clear();
    interactiveTransform = lastBuildValid = rebuildPending = false;

    if (kind == SheetKind::design)
        loadDesignSheet (set);
    else if (kind == SheetKind::designItem)
        designItem.loadFromPropertySet (set, options.copyOfLayer);

    traceSourceName = set.getValue ("KelvaneTraceSourceName");
    tracedRatio = finiteFloat (readNumber (set, "KelvaneTraceRatio", 0), 0.0f);
    artworkId = options.copyOfLayer ? String() : set.getValue ("KelvaneArtworkID");

    if (artworkId.isEmpty())
        artworkId = Uuid().toString();

    loadArtwork (set);
    fillColour = set.getColourValue ("FillColor", fillColour);

    if (isBackground())
        loadBoard (set);

    if (kind == SheetKind::design || isBackground())
        updateOlderSurface (set);

    if (isBackground())
        updateBoardDesign();

    if (options.copyOfLayer)
    {
        design.surfaceSeed = Random::getSystemRandom().nextInt();
        backgroundSeedPending = false;
    }

    loadSourcePicture (set, options);
    loadPlacement (set, options);
    invalidateRender();
}

void KelvaneEffect::loadDesignSheet (const SxPropertySet& set)
{
    design.loadFromPropertySet (set);
    design.sheetOutline = boundaryText.read (set.getValue ("DesignBoundary"), pathFromText);
    buildResult = {};
    const auto outlineAsText = set.getValue ("DesignMaterial"),
               engravingAsText = set.getValue ("DesignMaterialEngrave");
    buildResult.outline = materialText.read (outlineAsText, pathFromText);
    buildResult.engraving = engravingText.read (engravingAsText, pathFromText);
    buildResult.pieces = set.getIntValue ("DesignComponents");
    buildResult.supports = set.getIntValue ("DesignSupports");
    buildResult.error = set.getValue ("DesignError");
    buildResult.warning = set.getValue ("DesignWarning");
    lastBuildValid = buildResult.loadBridgesFromPropertySet (set);
    rebuildPending = set.getBoolValue ("DesignBuildOnLoad");
    asMade.reset();

    if (set.containsKey (asMadeKey))
        asMade.emplace (set.getPropertySetValue (asMadeKey));

    if (! isFromBuild (buildResult.outline, outlineAsText, design)
        || ! isFromBuild (buildResult.engraving, engravingAsText, design))
    {
        buildResult.outline.clear();
        buildResult.engraving.clear();
        rebuildPending = true;
    }
}

void KelvaneEffect::loadArtwork (const SxPropertySet& set)
{
    shape = set.getIntValue ("KelvaneShape", kind == SheetKind::clipArt ? 5 : 1);
    svgText = set.getValue ("KelvaneSVG");
    String error;
    svgDrawable = svgText.isNotEmpty() ? loadSvgDrawable (svgText, error) : nullptr;

    if (kind == SheetKind::design)
    {
        takeOutlineFromBuild();
        outlineText = { outline, set.getValue ("ArtworkPath") };
    }
    else if (set.containsKey ("ArtworkPath"))
    {
        outline = outlineText.read (set.getValue ("ArtworkPath"), pathFromReadableText);
    }

    KelvaneTextDesign stored;
    stored.textSheet = lettering.textSheet;
    stored.fontName = Font::getDefaultSansSerifFontName();
    stored.text = set.getValue ("ArtworkText", "Kelvane");
    KelvaneTextDesign::visitFields (stored, SettingsReader<PropertySet> (set), letteringKeys);
    lettering = std::move (stored);

    if (set.containsKey ("KelvaneTextOutline"))
    {
        const auto readable = set.getValue ("KelvaneTextOutline");
        lettering.outline = textOutlineData.read (set.getValue ("KelvaneTextOutlineBinary"), pathFromText);

        if (lettering.outline.isEmpty())
            lettering.outline = pathFromReadableText (readable);

        textOutlineText = { lettering.outline, readable };
    }
    else if (kind == SheetKind::text)
    {
        layoutText();
    }
}

void KelvaneEffect::loadBoard (const SxPropertySet& set)
{
    design.loadFromPropertySet (set);
    std::vector<KelvaneDesignItem> items;
    const int count = jlimit (0, maximumCutoutItems, set.getIntValue ("KelvaneCutoutItemCount"));

    for (int i = 0; i < count; ++i)
    {
        if (const auto xml = parseXmlText (set.getValue ("KelvaneCutoutItem" + String (i))))
        {
            SxPropertySet itemSet;
            itemSet.restoreFromPlist (*xml);
            items.emplace_back().loadFromPropertySet (itemSet, false);
        }
    }

    setCutoutItems (std::move (items));
}

void KelvaneEffect::loadSourcePicture (const SxPropertySet& set, LayerSaveOptions options)
{
    sourcePicture = nullptr;

    if (kind == SheetKind::image)
        return;

    const auto asset = set.getValue ("KelvaneSourceAsset");

    if (options.undoSnapshot && asset.isNotEmpty())
    {
        auto* host = SheetHost::getInstance();
        sourceUri = asset;
        sourcePicture = host != nullptr ? host->getUndoImageAsset (asset) : nullptr;
    }
    else
    {
        sourceUri = createSourceUri();
        sourcePicture = SxRef<SxImageRgbaBytes>::share (set.getImage (sourcePictureKey)); // inflated by a worker

        if (sourcePicture == nullptr)
            sourcePicture = SxImageRgbaBytes::createFromProperty (set, sourcePictureKey, false);
    }
}

void KelvaneEffect::loadPlacement (SxPropertySet& set, LayerSaveOptions options)
{
    const auto read = [&] (const char* key, double defaultValue)
    { return finiteFloat (readNumber (set, key, defaultValue), (float) defaultValue); };

    sheetItem.loadFromPropertySet (set);
    sheetItem.center = { read ("centerX", 0), read ("centerY", 0) };
    sheetItem.scale = { read ("scaleX", 0), read ("scaleY", 0) };

    const SxPoint reference (jmax (1.0f, read ("ReferenceWidth", 1)), jmax (1.0f, read ("ReferenceHeight", 1)));
    const auto* image = layerCallback != nullptr ? layerCallback->getSourceImage() : nullptr;
    layerSize = image != nullptr ? SxPoint ((float) image->width, (float) image->height) : reference;

    const bool isMovable = set.getBoolValue ("KelvaneMovableSheet");
    pendingAspectRatio = 0;

    if (! (options.undoSnapshot || options.otherLoader || options.copyOfLayer))
        noteChangedProportions (reference, isMovable);

    sheetItem.rescale (layerSize, reference, 1);

    // Curves that are drawn still larger hold up the window for minutes.
    for (auto* pixels : { &sheetItem.center.x, &sheetItem.center.y, &sheetItem.scale.x, &sheetItem.scale.y })
        *pixels = jlimit (-farthestPixel, farthestPixel, *pixels);

    if (kind == SheetKind::design && ! isMovable)
        coverWholeLayer();

    sheetItem.updateCorners();
    previousPlacement = sheetItem;
    placementReady = true;
}

/** The page may have got other proportions since the sheet was saved; the main component then fits the sheet to it. */
void KelvaneEffect::noteChangedProportions (const SxPoint& reference, bool isMovable)
{
    constexpr double tolerance = 0.005, angleTolerance = 0.0001;
    const double ratio = reference.x / reference.y;

    if (std::abs (std::log (layerSize.x / layerSize.y / ratio)) < tolerance)
        return;

    const auto isNear = [&] (float value, float expected, float side)
    { return std::abs (value - expected) <= tolerance * side; };

    const bool coversAll = isNear (sheetItem.center.x, reference.x / 2, reference.x)
                           && isNear (sheetItem.center.y, reference.y / 2, reference.y)
                           && isNear (sheetItem.scale.x, reference.x, reference.x)
                           && isNear (sheetItem.scale.y, reference.y, reference.y)
                           && std::abs (sheetItem.orientation) < angleTolerance;

    if (kind == SheetKind::design ? ! isMovable || coversAll : isBackground() && ! cutoutItems.empty())
        pendingAspectRatio = ratio;
}

// Older layers: their surface had no settings of its own. What it lacks follows from the sheet's identity, so that a
// project always looks the same.

namespace
{
uint64 getIdentityHash (const String& identity) { return (uint64) identity.hashCode64(); }
bool grainOf (uint64 hash) { return (hash >> 9 & 1) != 0; }
float tintOf (uint64 hash) { return (float) ((hash >> 17) % 36 + 35) / 100.0f; }
int surfaceSeedOf (uint64 hash) { return (int) (uint32) (hash ^ hash >> 32); }
}

void KelvaneEffect::updateOlderSurface (const PropertySet& set)
{
    const auto hash = getIdentityHash (artworkId);
    const bool hasTint = set.containsKey ("DesignTintStrength");

    if (! hasTint && design.useWood && design.tintStrength > 0)
        fillColour = toPixel (design.colour);

    if (! set.containsKey ("DesignGrainHorizontal"))
        design.grainHorizontal = grainOf (hash);

    if (! hasTint && ! design.useWood && design.tintStrength == 0)
        design.tintStrength = tintOf (hash);

    const bool hasSeed = set.containsKey ("DesignSurfaceSeed");
    backgroundSeedPending = isBackground() && ! hasSeed;

    if (! hasSeed)
        design.surfaceSeed = surfaceSeedOf (hash);
}

void KelvaneEffect::deriveBackgroundSeed()
{
    if (layerManager == nullptr || ! std::exchange (backgroundSeedPending, false))
        return;

    String identities;
    const auto& layers = layerManager->getLayers();

    for (size_t i = 1; i < layers.size(); ++i)
        if (auto* sheet = dynamic_cast<KelvaneEffect*> (layers[i]);
            sheet != nullptr && sheet->kind == SheetKind::design)
            identities << ":" << sheet->artworkId;

    if (identities.isNotEmpty())
        design.surfaceSeed = surfaceSeedOf (getIdentityHash (artworkId + identities));
}
