#include "engine/design/ConnectorSearch.h"
#include "engine/design/SceneSimplifier.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"

namespace
{
constexpr double tolerance = 0.01;

Path shrink (const Path& path, double distance) { return path.isEmpty() ? path : offsetPath (path, -distance); }
Path grow (const Path& path, double distance) { return path.isEmpty() ? path : offsetPath (path, distance); }
Path subtract (const Path& from, const Path& what) { return what.isEmpty() ? from : subtractPaths (from, what); }
Path unite (const Path& a, const Path& b) { return a.isEmpty() ? b : b.isEmpty() ? a : unionPaths ({ a, b }); }
Path uniteAll (const std::vector<Path>& paths) { return paths.empty() ? Path() : unionPaths (paths); }

std::vector<Path> split (const Path& path) { return path.isEmpty() ? std::vector<Path>() : splitPathIntoPieces (path); }

Path transformed (Path path, const AffineTransform& transform)
{
    path.applyTransform (transform);
    return path;
}

Point<float> getFirstPoint (const Path& path)
{
    Path::Iterator i (path);
    return i.next() ? Point<float> (i.x1, i.y1) : Point<float>();
}

/** The pieces of a path, found by a point that lies in them. */
class PieceFinder
{
public:
    explicit PieceFinder (const Path& path)
        : pieces (split (path))
    {
        for (const auto& piece : pieces)
            bounds.push_back (piece.getBounds());
    }

    /** -1 when the point lies in none. */
    int find (Point<float> point) const
    {
        for (size_t i = 0; i < pieces.size(); ++i)
            if (bounds[i].contains (point) && pieces[i].contains (point, (float) tolerance))
                return (int) i;

        return -1;
    }

    std::vector<Path> pieces;
    std::vector<Rectangle<float>> bounds;
};

/** The parts of a sheet that can be seen past the sheets in front, without slivers. */
std::vector<Path> findVisibleParts (const Path& outline, const Path& covered, const SceneSimplifySettings& s,
                                    bool keepEroded)
{
    std::vector<Path> parts;

    for (const auto& eroded : split (shrink (subtract (outline, covered), s.visibleErosion)))
    {
        const auto grown = grow (eroded, s.visibleErosion);

        if (sheetPathsArea (grown) >= s.slimArea || ! shrink (grown, s.slimErosion).isEmpty())
            parts.push_back (keepEroded ? eroded : grown);
    }

    return parts;
}

/** Pads under the ends of the bridges that hold pieces which stay; those bridges are marked as kept. */
Path protectBridgeLandings (SceneSheetSnapshot& sheet, const Path& outline, const Path& covered, const Path& keep,
                            double halfSize, const SceneSimplifySettings& s)
{
    if (sheet.pageBridges.empty() || outline.isEmpty() || halfSize <= 0)
        return {};

    const PieceFinder finder (outline);
    std::vector<bool> stays (finder.pieces.size());

    for (const auto& part : split (uniteAll (findVisibleParts (outline, covered, s, true))))
        if (const auto i = finder.find (getFirstPoint (part)); i >= 0)
            stays[(size_t) i] = true;

    for (size_t i = 0; i < stays.size(); ++i)
        if (! stays[i] && ! keep.isEmpty() && finder.bounds[i].intersects (keep.getBounds()))
            stays[i] = sheetPathsArea (intersectPaths (finder.pieces[i], keep)) > 0.01;

    std::vector<Path> pads;

    for (size_t i = 0; i < sheet.pageBridges.size(); ++i)
    {
        const auto& bridge = sheet.pageBridges[i];
        const auto from = finder.find (bridge.getStart()), to = finder.find (bridge.getEnd());

        if (from < 0 || to < 0 || ! stays[(size_t) from] || ! stays[(size_t) to])
            continue;

        sheet.keptBridges[i] = true;

        for (const auto end : { bridge.getStart(), bridge.getEnd() })
        {
            pads.emplace_back();
            pads.back().addRectangle (Rectangle<float> ((float) halfSize * 2, (float) halfSize * 2).withCentre (end));
        }
    }

    return uniteAll (pads);
}

Path findRemovableMaterial (const Path& outline, const Path& covered, const Path& keep, double connectorWidth,
                            const SceneSimplifySettings& s)
{
    const auto hidden = intersectPaths (outline, covered);
    const auto visible = uniteAll (findVisibleParts (outline, covered, s, false));
    const auto radius = s.minRemovableWidth * 0.5;

    auto removable = subtract (hidden, grow (visible, s.margin + s.visibleMargin));
    removable = subtract (grow (shrink (removable, radius), radius + s.margin), keep);

    if (removable.isEmpty() || connectorWidth <= 0)
        return removable;

    const auto connectors = findConnectors (subtract (outline, removable), outline, connectorWidth, [] {});
    return grow (shrink (subtract (removable, connectors), radius), radius);
}

/** Whether most of a cut part's outline runs along the material, so that filling it adds no island in a hole. */
bool isMostlyHeldBy (const Path& part, const Path& material, double outsideRatio)
{
    double inside = 0, outside = 0;

    for (PathFlatteningIterator i (part, {}, (float) tolerance); i.next();)
    {
        const Line<float> segment (i.x1, i.y1, i.x2, i.y2);
        const bool isInside = material.contains (segment.getPointAlongLineProportionally (0.5f), (float) tolerance);
        (isInside ? inside : outside) += segment.getLength();
    }

    return inside > 0 && outside <= outsideRatio * inside;
}

Path findClosableCuts (const Path& outline, const Path& covered, const SceneSimplifySettings& s)
{
    const auto cuts = subtractPaths (fillPathHoles (outline), outline);
    const PieceFinder finder (cuts);
    std::vector<bool> isOpen (finder.pieces.size());
    std::vector<double> coveredAreas (finder.pieces.size());

    for (const auto& part : split (shrink (subtract (cuts, covered), s.visibleErosion)))
        if (const auto i = finder.find (getFirstPoint (part)); i >= 0)
            isOpen[(size_t) i] = true;

    for (const auto& part : split (shrink (intersectPaths (cuts, covered), 0.01)))
        if (const auto i = finder.find (getFirstPoint (part)); i >= 0)
            coveredAreas[(size_t) i] += sheetPathsArea (part);

    std::vector<Path> closed;

    for (size_t i = 0; i < finder.pieces.size(); ++i)
    {
        isOpen[i] = isOpen[i] || coveredAreas[i] < 0.5 * sheetPathsArea (finder.pieces[i]);

        if (! isOpen[i])
            closed.push_back (finder.pieces[i]);
    }

    // Of cuts that can be seen, the parts well behind the sheets in front may still be filled.
    const auto wellCovered = intersectPaths (cuts, shrink (covered, s.margin + s.coverInset));
    const auto material = grow (outline, 0.05);

    for (const auto& part : split (shrink (wellCovered, s.visibleErosion)))
    {
        if (const auto i = finder.find (getFirstPoint (part)); i >= 0 && ! isOpen[(size_t) i])
            continue;

        const auto grown = grow (part, s.visibleErosion);

        if (isMostlyHeldBy (grown, material, s.outsideRatio))
            closed.push_back (grown);
    }

    return grow (uniteAll (closed), s.margin);
}

//==============================================================================
bool derivedItemsEqual (const KelvaneDesignItem& earlier, const KelvaneDesignItem& item)
{
    const auto settings = [] (const KelvaneDesignItem& i)
    {
        return std::tie (i.generated, i.subtract, i.visible, i.placement.center.x, i.placement.center.y,
                         i.placement.scale.x, i.placement.scale.y, i.placement.orientation);
    };

    return settings (earlier) == settings (item) && ! earlier.flipX && ! earlier.flipY
           && earlier.outline == item.outline;
}

std::vector<KelvaneDesignItem> takeDerivedItems (KelvaneDesign& design)
{
    const auto firstDerived = std::stable_partition (design.items.begin(), design.items.end(),
                                                     [] (auto& item) { return item.generated == 0; });
    std::vector<KelvaneDesignItem> derived (firstDerived, design.items.end());
    design.items.erase (firstDerived, design.items.end());
    return derived;
}

void addDerivedItem (SceneSheetSnapshot& sheet, const Path& pageShape, SceneOperation operation,
                     const std::vector<KelvaneDesignItem>& earlier)
{
    if (pageShape.isEmpty() || sheetPathsArea (pageShape) < 0.5)
        return;

    const auto shape = transformed (pageShape, sheet.designToPage.inverted());
    auto item = makeDerivedItem (simplifyPolygonPath (shape, tolerance), {}, sheet.design);
    item.subtract = operation != SceneOperation::closeHiddenCuts;

    switch (operation)
    {
        case SceneOperation::removeHiddenMaterial:
            item.name = "Hidden Material";
            item.generated = 1;
            break;

        case SceneOperation::closeHiddenCuts:
            item.name = "Closed Hidden Cuts";
            item.generated = 2;
            break;

        default:
            item.name = "Layer in Front";
            item.generated = 3;
            break;
    }

    // A repeated operation leaves the sheet as it is.
    const bool isRepeated = earlier.size() == 1 && derivedItemsEqual (earlier.front(), item);
    sheet.changed = ! isRepeated;
    sheet.design.items.push_back (isRepeated ? earlier.front() : std::move (item));
}

double getScale (const AffineTransform& t) { return std::sqrt (std::abs ((double) t.getDeterminant())); }

/** What the sheet in front cuts out of this one, but for its frame. */
Path findShapeInFront (const SceneSheetSnapshot& sheet, const Path& outline, const Path& inFront)
{
    const auto frame = transformed (buildBareSheetOutline (sheet.design), sheet.designToPage);
    const auto shape = subtract (grow (inFront, 0.02), frame);
    return shape.isEmpty() ? shape : intersectPaths (shape, grow (outline, 0.2));
}

Path findHiddenMaterial (SceneSheetSnapshot& sheet, const Path& outline, const Path& covered,
                         const SceneSimplifySettings& s)
{
    const auto frame = transformed (buildBareSheetOutline (sheet.design), sheet.designToPage);
    const auto bridgeWidth = getScale (sheet.designToPage) * sheet.design.textSheet.bridgeMM;
    const auto pads = protectBridgeLandings (sheet, outline, covered, frame, bridgeWidth * s.padFactor, s);
    return findRemovableMaterial (outline, covered, unite (frame, pads), bridgeWidth * s.connectorWidthFactor, s);
}
} // namespace

//==============================================================================
KelvaneSheetResult buildSheetOrThrow (const KelvaneDesign& design, const CancelCallback& cancelled)
{
    auto result = design.buildSheet (cancelled, false);

    if (result.error.isNotEmpty())
        throw std::runtime_error (result.error.toStdString());

    return result;
}

Path buildBareSheetOutline (const KelvaneDesign& design)
{
    auto bare = design;
    bare.items.clear();
    bare.fullSheet = false;
    const auto result = bare.buildSheet ({}, false);
    return result.error.isEmpty() ? result.outline : Path();
}

KelvaneDesignItem makeDerivedItem (const Path& outline, const Path& engrave, const KelvaneDesign& design)
{
    auto item = makeDesignItem (KelvaneDesignItem::clipArt, design.widthMM, design.heightMM);
    item.name = "Artwork";
    item.shape = KelvaneDesignItem::importedShape;
    item.lockAspect = false;

    const auto box = outline.getBounds();
    const auto toUnitBox =
        AffineTransform::translation (-box.getX(), -box.getY()).scaled (1 / box.getWidth(), 1 / box.getHeight());
    item.outline = transformed (outline, toUnitBox);
    item.engrave = transformed (engrave, toUnitBox);
    item.placement.center = { (float) (box.getCentreX() / design.widthMM),
                              (float) (box.getCentreY() / design.heightMM) };
    item.placement.scale = { (float) (box.getWidth() / design.widthMM), (float) (box.getHeight() / design.heightMM) };
    item.placement.orientation = 0;
    item.placement.updateCorners();
    return item;
}

int simplifySheetStack (std::vector<SceneSheetSnapshot>& sheets, SceneOperation operation,
                        const SceneSimplifySettings& settings, const CancelCallback& cancelled)
{
    Path covered, previous;
    int numChanged = 0;

    for (auto i = sheets.size(); i-- > 0;)
    {
        throwIfCancelled (cancelled);
        auto& sheet = sheets[i];
        sheet.keptBridges.assign (sheet.pageBridges.size(), false);
        const auto earlier = takeDerivedItems (sheet.design);
        sheet.changed = ! earlier.empty();

        if (operation != SceneOperation::restoreSheets)
        {
            const auto built = buildSheetOrThrow (sheet.design, cancelled);
            const auto outline = simplifyPolygonPath (transformed (built.outline, sheet.designToPage), tolerance);
            const bool canTakeItem = ! outline.isEmpty() && ! sheet.designToPage.isSingularity();
            Path shape;

            if (operation == SceneOperation::subtractLayerInFront)
            {
                if (canTakeItem && i + 2 < sheets.size() && ! previous.isEmpty())
                    shape = findShapeInFront (sheet, outline, previous);
            }
            else if (canTakeItem && ! covered.isEmpty())
            {
                shape = operation == SceneOperation::removeHiddenMaterial
                            ? findHiddenMaterial (sheet, outline, covered, settings)
                            : findClosableCuts (outline, covered, settings);
            }

            throwIfCancelled (cancelled);
            addDerivedItem (sheet, shape, operation, earlier);
            previous = outline;
            covered = unite (covered, outline);
        }

        numChanged += sheet.changed ? 1 : 0;
    }

    return numChanged;
}
