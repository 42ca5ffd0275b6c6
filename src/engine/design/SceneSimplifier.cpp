#include "engine/design/ConnectorSearch.h"
#include "engine/design/SceneSimplifier.h"
#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/LargeAreas.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
constexpr double tolerance = 0.01;

// Areas are on the page and as a boolean operation leaves them.

Polygons shrink (const Polygons& area, double distance) { return offsetLargeArea (area, -distance); }
Polygons grow (const Polygons& area, double distance) { return offsetLargeArea (area, distance); }

Polygons subtract (const Polygons& from, const Polygons& what)
{
    return what.empty() ? from : combineLargeAreas (ClipType::Difference, from, what);
}

Polygons intersect (const Polygons& a, const Polygons& b) { return combineLargeAreas (ClipType::Intersection, a, b); }

Polygons unite (const Polygons& a, const Polygons& b)
{
    return a.empty() ? b : b.empty() ? a : combineLargeAreas (ClipType::Union, a, b);
}

Polygons uniteAll (const std::vector<Polygons>& areas)
{
    return combineLargeAreas (ClipType::Union, joinPieces (areas), {});
}

Path transformed (Path path, const AffineTransform& transform)
{
    path.applyTransform (transform);
    return path;
}

PolygonPoint toPolygonPoint (Point<float> p) { return { p.x, p.y }; }

/** The pieces of an area, found by a point that lies in them. */
class PieceFinder
{
public:
    explicit PieceFinder (const Polygons& area)
        : pieces (sortIntoPieces (area))
    {
        for (const auto& piece : pieces)
        {
            bounds.push_back (boundsOf (piece));
            edges.emplace_back (piece);
        }
    }

    /** -1 when the point lies in none. */
    int find (PolygonPoint point) const
    {
        for (size_t i = 0; i < pieces.size(); ++i)
            if (bounds[i].contains (Point<double> (point.x, point.y)) && edges[i].contains (point))
                return (int) i;

        return -1;
    }

    int findAround (const Polygons& part) const { return find (part.front().front()); }

    std::vector<Polygons> pieces;
    std::vector<PolygonBox> bounds;

private:
    std::vector<EdgeTree> edges;
};

/** The parts of a sheet that can be seen past the sheets in front, without slivers. */
struct VisibleParts
{
    VisibleParts (const Polygons& outline, const Polygons& covered, const SceneSimplifySettings& s)
    {
        const auto erode = [&] (const std::vector<Polygons>& near)
        { return shrink (subtractPolygons (near[0], near[1]), s.visibleErosion); };

        cores = sortIntoPieces (computeInStrips ({ &outline, &covered }, s.visibleErosion, erode));
        parts.resize (cores.size());

        SharedCancel::forEach (cores.size(),
                               [&] (size_t i)
                               {
                                   auto part = grow (cores[i], s.visibleErosion);

                                   if (netArea (part) >= s.slimArea || ! shrink (part, s.slimErosion).empty())
                                       parts[i] = std::move (part);
                                   else
                                       cores[i].clear();
                               });

        cores.erase (std::remove (cores.begin(), cores.end(), Polygons()), cores.end());
    }

    std::vector<Polygons> parts; // empty where there was a sliver
    std::vector<Polygons> cores; // of the parts, well inside the material
};

/** Pads under the ends of the bridges that hold pieces which stay; those bridges are marked as kept. */
Polygons protectBridgeLandings (SceneSheetSnapshot& sheet, const Polygons& outline, const VisibleParts& visible,
                                const Polygons& keep, double halfSize)
{
    if (sheet.pageBridges.empty() || halfSize <= 0)
        return {};

    const PieceFinder finder (outline);
    std::vector<bool> stays (finder.pieces.size());

    for (const auto& core : visible.cores)
        if (const auto i = finder.findAround (core); i >= 0)
            stays[(size_t) i] = true;

    for (size_t i = 0; i < stays.size(); ++i)
        if (! stays[i] && ! keep.empty() && finder.bounds[i].intersects (boundsOf (keep)))
            stays[i] = netArea (intersect (finder.pieces[i], keep)) > 0.01;

    // An end lies beyond the sheet once the artwork was moved that way, or the cutout made smaller: the frame holds it.
    const EdgeTree wholeSheet (outermostContours (outline, FillRule::NonZero));
    const auto isHeld = [&] (Point<float> end)
    {
        const auto piece = finder.find (toPolygonPoint (end));
        return piece >= 0 ? (bool) stays[(size_t) piece] : ! wholeSheet.contains (toPolygonPoint (end));
    };

    Path pads;

    for (size_t i = 0; i < sheet.pageBridges.size(); ++i)
    {
        const auto& bridge = sheet.pageBridges[i];

        if (! isHeld (bridge.getStart()) || ! isHeld (bridge.getEnd()))
            continue;

        sheet.keptBridges[i] = true;

        for (const auto end : { bridge.getStart(), bridge.getEnd() })
            pads.addRectangle (Rectangle<float> ((float) halfSize * 2, (float) halfSize * 2).withCentre (end));
    }

    return normalisePathPolygons (pads);
}

Polygons findRemovableMaterial (const Polygons& outline, const Polygons& covered, const VisibleParts& visible,
                                const Polygons& keep, double connectorWidth, const SceneSimplifySettings& s)
{
    const auto radius = s.minRemovableWidth * 0.5;
    const auto clearance = s.margin + s.visibleMargin;
    const auto seen = joinPieces (visible.parts);

    const auto removable =
        computeInStrips ({ &outline, &covered, &seen, &keep }, clearance + 2 * radius + s.margin,
                         [&] (const std::vector<Polygons>& near)
                         {
                             const auto hidden =
                                 subtract (intersect (near[0], near[1]), grow (unitePolygons (near[2]), clearance));
                             return subtract (grow (shrink (hidden, radius), radius + s.margin), near[3]);
                         });

    if (removable.empty() || connectorWidth <= 0)
        return removable;

    const auto findRibs = [&] (const Polygons& pieces)
    {
        return pathToPolygons (findConnectors (polygonsToPath (pieces), polygonsToPath (outline), connectorWidth,
                                               SharedCancel::checkCurrent));
    };

    // First for what would be loose, then for what would hang on a narrow neck.
    const auto remaining = subtract (outline, removable);
    const auto ribs = findRibs (remaining);
    const auto connectors = unite (ribs, findRibs (shrink (unite (remaining, ribs), radius)));

    return computeInStrips ({ &removable, &connectors }, 2 * radius,
                            [&] (const std::vector<Polygons>& near)
                            { return grow (shrink (subtractPolygons (near[0], near[1]), radius), radius); });
}

/** Whether most of a cut part's outline runs along the material, so that filling it adds no island in a hole. */
bool isMostlyHeldBy (const Polygons& part, const EdgeTree& material, double outsideRatio)
{
    double inside = 0, outside = 0;

    for (auto& polygon : part)
        for (size_t i = 0; i < polygon.size(); ++i)
        {
            const auto a = polygon[i], b = polygon[(i + 1) % polygon.size()];
            (material.contains ((a + b) * 0.5) ? inside : outside) += std::sqrt (squaredDistanceBetween (a, b));
        }

    return inside > 0 && outside <= outsideRatio * inside;
}

Polygons findClosableCuts (const Polygons& outline, const Polygons& covered, const SceneSimplifySettings& s)
{
    const auto cuts = subtract (outermostContours (outline, FillRule::NonZero), outline);
    const PieceFinder finder (cuts);
    std::vector<bool> isOpen (finder.pieces.size());
    std::vector<double> coveredAreas (finder.pieces.size());

    for (const auto& part : sortIntoPieces (shrink (subtract (cuts, covered), s.visibleErosion)))
        if (const auto i = finder.findAround (part); i >= 0)
            isOpen[(size_t) i] = true;

    for (const auto& part : sortIntoPieces (shrink (intersect (cuts, covered), 0.01)))
        if (const auto i = finder.findAround (part); i >= 0)
            coveredAreas[(size_t) i] += netArea (part);

    std::vector<Polygons> closed;

    for (size_t i = 0; i < finder.pieces.size(); ++i)
    {
        isOpen[i] = isOpen[i] || coveredAreas[i] < 0.5 * netArea (finder.pieces[i]);

        if (! isOpen[i])
            closed.push_back (finder.pieces[i]);
    }

    // Of cuts that can be seen, the parts well behind the sheets in front may still be filled.
    const auto wellCovered = intersect (cuts, shrink (covered, s.margin + s.coverInset));
    const EdgeTree material (grow (outline, 0.05));

    for (const auto& part : sortIntoPieces (shrink (wellCovered, s.visibleErosion)))
    {
        if (const auto i = finder.findAround (part); i >= 0 && ! isOpen[(size_t) i])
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
                                                     [] (auto& item) { return ! item.isGenerated(); });
    std::vector<KelvaneDesignItem> derived (firstDerived, design.items.end());
    design.items.erase (firstDerived, design.items.end());
    return derived;
}

void addDerivedItem (SceneSheetSnapshot& sheet, const Polygons& pageShape, SceneOperation operation,
                     const std::vector<KelvaneDesignItem>& earlier)
{
    if (netArea (pageShape) < 0.5)
        return;

    const auto shape = transformed (polygonsToPath (pageShape), sheet.designToPage.inverted());
    auto item = makeDerivedItem (simplifyPolygonPath (shape, tolerance), {}, sheet.design);
    item.subtract = operation != SceneOperation::closeHiddenCuts;

    switch (operation)
    {
        case SceneOperation::removeHiddenMaterial:
            item.name = "Hidden Material";
            item.generated = item.hiddenMaterial;
            break;

        case SceneOperation::closeHiddenCuts:
            item.name = "Closed Hidden Cuts";
            item.generated = item.closedHiddenCuts;
            break;

        case SceneOperation::subtractLayerInFront:
            item.name = "Layer in Front";
            item.generated = item.layerInFront;
            break;

        case SceneOperation::restoreSheets: return; // only removes
    }

    // A repeated operation leaves the sheet as it is.
    const bool isRepeated = earlier.size() == 1 && derivedItemsEqual (earlier.front(), item);
    sheet.changed = ! isRepeated;
    sheet.design.items.push_back (isRepeated ? earlier.front() : std::move (item));
}

double getScale (const AffineTransform& t) { return std::sqrt (std::abs ((double) t.getDeterminant())); }

Polygons getFrameOnPage (const SceneSheetSnapshot& sheet)
{
    return normalisePathPolygons (transformed (buildBareSheetOutline (sheet.design), sheet.designToPage));
}

Polygons getOutlineOnPage (const SceneSheetSnapshot& sheet, const CancelCallback& cancelled)
{
    const auto built = buildSheetOrThrow (sheet.design, cancelled);
    return normalisePathPolygons (simplifyPolygonPath (transformed (built.outline, sheet.designToPage), tolerance));
}

/** What the sheet in front cuts out of this one, but for its frame. */
Polygons findShapeInFront (const SceneSheetSnapshot& sheet, const Polygons& outline, const Polygons& inFront)
{
    // Both sheets may have the same frame: grown less than the shape it would leave a slit along its edge.
    constexpr double overlap = 0.02;
    const auto shape = subtract (grow (inFront, overlap), grow (getFrameOnPage (sheet), overlap + tolerance));
    return shape.empty() ? shape : intersect (shape, grow (outline, 0.2));
}

Polygons findHiddenMaterial (SceneSheetSnapshot& sheet, const Polygons& outline, const Polygons& covered,
                             const Polygons& frames, const SceneSimplifySettings& s)
{
    const auto bridgeWidth = getScale (sheet.designToPage) * sheet.design.textSheet.bridgeMM;
    const VisibleParts visible (outline, covered, s);
    const auto pads = protectBridgeLandings (sheet, outline, visible, frames, bridgeWidth * s.padFactor);
    return findRemovableMaterial (outline, covered, visible, unite (frames, pads), bridgeWidth * s.connectorWidthFactor,
                                  s);
}

/** For each sheet its frame and those in front of it. They keep one width on pages of all proportions: what a wider one
    hides here shows on another page. */
std::vector<Polygons> findFramesFromFront (const std::vector<SceneSheetSnapshot>& sheets)
{
    std::vector<Polygons> frames (sheets.size());
    Polygons all;

    for (auto i = sheets.size(); i-- > 0;)
        frames[i] = all = unite (getFrameOnPage (sheets[i]), all);

    return frames;
}

/** For each sheet, the area of the sheets in front of it that the operation looks at. */
std::vector<Polygons> findAreasInFront (const std::vector<Polygons>& outlines, SceneOperation operation)
{
    std::vector<Polygons> areas (outlines.size());

    for (auto i = outlines.size(); i-- > 1;)
        if (operation != SceneOperation::subtractLayerInFront)
            areas[i - 1] = unite (areas[i], outlines[i]);
        else if (i + 1 < outlines.size())
            areas[i - 1] = outlines[i];

    return areas;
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
    KelvaneDesignItem item;
    item.name = "Artwork";
    item.lockAspect = false;
    item.becomeArtwork (outline, engrave, design.widthMM, design.heightMM);
    return item;
}

int simplifySheetStack (std::vector<SceneSheetSnapshot>& sheets, SceneOperation operation,
                        const SceneSimplifySettings& settings, const CancelCallback& cancelled)
{
    SharedCancel cancel (cancelled);
    cancel.check();
    std::vector<std::vector<KelvaneDesignItem>> earlier;

    for (auto& sheet : sheets)
    {
        sheet.keptBridges.assign (sheet.pageBridges.size(), false);
        earlier.push_back (takeDerivedItems (sheet.design));
        sheet.changed = ! earlier.back().empty();
    }

    if (operation != SceneOperation::restoreSheets)
    {
        const CancelCallback cancelledOnAnyThread = [&cancel] { return cancel.isCancelled(); };
        std::vector<Polygons> outlines (sheets.size());
        SharedCancel::forEach (sheets.size(),
                               [&] (size_t i) { outlines[i] = getOutlineOnPage (sheets[i], cancelledOnAnyThread); });
        const auto inFront = findAreasInFront (outlines, operation);
        const auto frames = findFramesFromFront (sheets);

        const auto findShape = [&] (size_t i) -> Polygons
        {
            switch (operation)
            {
                case SceneOperation::removeHiddenMaterial:
                    return findHiddenMaterial (sheets[i], outlines[i], inFront[i], frames[i], settings);
                case SceneOperation::closeHiddenCuts: return findClosableCuts (outlines[i], inFront[i], settings);
                case SceneOperation::subtractLayerInFront: return findShapeInFront (sheets[i], outlines[i], inFront[i]);
                case SceneOperation::restoreSheets: break;
            }

            return {};
        };

        const auto simplify = [&] (size_t i)
        {
            if (! outlines[i].empty() && ! inFront[i].empty() && ! sheets[i].designToPage.isSingularity())
                addDerivedItem (sheets[i], findShape (i), operation, earlier[i]);
        };

        // Nothing lies in front of the last one.
        SharedCancel::sideBySide (jmax (sheets.size(), (size_t) 1) - 1, simplify);
    }

    return (int) std::count_if (sheets.begin(), sheets.end(), [] (auto& sheet) { return sheet.changed; });
}
