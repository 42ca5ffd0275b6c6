#include "engine/sheetbuild/SheetBuilder.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/bridges/BarGrip.h"
#include "engine/sheetbuild/bridges/BarPlacement.h"
#include "engine/sheetbuild/bridges/BridgeFillets.h"
#include "engine/sheetbuild/bridges/Hairlines.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"
#include "engine/sheetbuild/supports/DirectionalSupports.h"
#include "engine/sheetbuild/supports/EachPieceSupports.h"
#include "engine/sheetbuild/supports/LooseTies.h"
#include "engine/sheetbuild/supports/ShortestJoins.h"
#include "engine/sheetbuild/supports/SmartSupports.h"
#include "engine/sheetbuild/supports/StrongSupports.h"

namespace
{
/** Openings and slivers of a smaller mean width are left out of the sheet. */
constexpr double narrowestMM = 0.05;

Polygons rectangle (double x, double y, double width, double height)
{
    Path path;
    path.addRectangle ((float) x, (float) y, (float) width, (float) height);
    return pathToPolygons (path);
}

double borderWithin (double border, double size) { return (float) (border < 0 ? 0.0 : jmin (border, 0.45 * size)); }

void append (Polygons& list, const Polygons& more) { list.insert (list.end(), more.begin(), more.end()); }

/** One build. Everything is in sheet millimetres; errors, a cancel included, leave it as std::exception. */
class SheetBuild
{
public:
    SheetBuild (KelvaneSheetResult& resultToFill, const KelvaneTextSheet& stencilSettings, double widthMM,
                double heightMM, const SheetNeighbours& otherSheets, const CancelCallback& cancelCallback)
        : result (resultToFill)
        , settings (stencilSettings)
        , width (widthMM)
        , height (heightMM)
        , neighbours (otherSheets)
        , cancelled (cancelCallback)
        , cancel (cancelCallback)
    {
    }

    void prepareSheet (bool fullSheet, const Path* sheetOutline)
    {
        const auto left = borderWithin (settings.borderLeftMM, width);
        const auto right = borderWithin (settings.borderRightMM, width);
        const auto top = borderWithin (settings.borderTopMM, height);
        const auto bottom = borderWithin (settings.borderBottomMM, height);

        outer = rectangle (0, 0, width, height);
        inner = rectangle (left, top, width - left - right, height - top - bottom);

        if (sheetOutline != nullptr && ! sheetOutline->isEmpty())
        {
            outer = intersectPolygons (pathToPolygons (*sheetOutline), outer);
            area = SheetArea (outer);
            const auto border = jmin (jmin (left, right), jmin (top, bottom));
            inner = intersectPolygons (border > 0 ? areaInsideBorder (outer, border) : outer, inner);
        }

        isFullSheet = fullSheet;
        emptySheet = fullSheet ? outer : subtractPolygons (outer, inner);
    }

    void applyShapes (const std::vector<KelvaneSheetShape>& shapes)
    {
        composed = shapesWithin (inner, outer, shapes);
        setPieces (composeMaterial (emptySheet, isFullSheet, composed, narrowestMM, cancel));

        for (auto& shape : shapes)
            if (! shape.engrave.isEmpty())
            {
                cancel.check();
                append (engraved, normalisePathPolygons (shape.engrave));
            }
    }

    void finishOutlineOnly()
    {
        result.outline = polygonsToPath (sheet);
        result.engraving = engravingOn (sheet);
        result.valid = false;
    }

    void addDrawnBridges()
    {
        if (settings.bridges.empty())
            return;

        auto bars = shapeBridgeBars (sheet, drawnSegments(), settings.bridgeMM, cancelled, &outer);
        drawnSpans = std::move (bars.spans);

        if (bars.polygons.empty())
            return;

        const auto material = intersectPolygons (unitePolygons (bars.polygons), outer);
        result.drawnBridgeMaterial = polygonsToPath (subtractNearby (material, PolygonClipper (sheet)));
        throwIfCancelled (cancelled);
        setPieces (combineIntoPieces (ClipType::Union, sheet, material, narrowestMM));
    }

    /** Leaves only pieces that are worth a support and connections that will hold. */
    void settlePieces()
    {
        separatePieces();
        takeOffWeakPlaces (
            sheet, square (settings.bridgeMM), [this] (auto& places) { setPieces (cutHairlines (sheet, places)); },
            cancelled);

        // Also after its bars were made editable or replaced: that must not bring back what it has left out.
        if (SupportPattern::isStrong (settings.supportPattern))
            dropTinyPieces();

        unsupported = pieces;
    }

    bool wantsAutomaticSupports() const
    {
        return settings.autoSupports && (pieces.size() >= 2 || SupportPattern::tiesNecks (settings.supportPattern));
    }

    void planSupports()
    {
        throwIfCancelled (cancelled);
        const auto planned = bridgesOnSheet (plannedJoins());
        passOnSupports (planned, false);
        applyBridges (planned);
        auto hairlines = findHairlines (sheet, cancelled);

        if (replaceCutBars (hairlines))
            hairlines = findHairlines (sheet, cancelled);

        mendWeakPlaces (std::move (hairlines));

        if (pieces.size() > 1)
            applyBridges (bridgesFor (tiesFor ({})));
    }

    void passOnSupports (const KelvaneBridgeList& supports, bool areFinal) const
    {
        if (neighbours.passOnSupports)
            neighbours.passOnSupports (supports, areFinal);
    }

    /** False, with the sheet as it was, when the solution leaves too many pieces. */
    bool applySolution (const KelvaneSheetSolution& solution)
    {
        if (countPiecesOutOfReach (solution.bridges) >= solution.mostPieces)
            return false;

        result.internalSupports = jlimit (0, (int) solution.bridges.size(), solution.internalSupports);
        applyBridges (solution.bridges);

        if ((int) pieces.size() <= solution.mostPieces)
            return true;

        result.internalSupports = 0;
        removeSupports();
        return false;
    }

    void addFillets()
    {
        const auto drawn = addFilletsOf (drawnSpans, result.drawnBridgeMaterial);
        const auto automatic = addFilletsOf (automaticSpans, result.automaticBridgeMaterial);

        if (drawn.polygons.empty() && automatic.polygons.empty())
            return;

        auto added = drawn.polygons;
        append (added, automatic.polygons);
        append (added, drawn.overlaps);
        append (added, automatic.overlaps);
        throwIfCancelled (cancelled);
        setPieces (combineIntoPieces (ClipType::Union, sheet, added, narrowestMM));
    }

    /** Bars may end on material so thin that next to nothing holds them. What hangs there gets further bars, and all
       are laid anew as when these supports are applied again. What even then holds by nothing is loose. */
    void tieWhatHangsOnNecks()
    {
        if (result.solvedBridges.empty())
            return;

        constexpr int mostRounds = 3;
        auto necks = findNecks();

        for (int round = 0; round < mostRounds && ! necks.empty(); ++round)
        {
            mendWeakPlaces (std::move (necks));
            const auto bridges = result.solvedBridges;
            removeSupports();
            applyBridges (bridges);
            addFillets();
            necks = findNecks();
        }

        if (! necks.empty())
            setPieces (cutHairlines (sheet, necks));
    }

    void finish()
    {
        throwIfCancelled (cancelled);
        separateOutlines (pieces, narrowestMM);
        sheet = joinPieces (pieces);
        throwIfCancelled (cancelled);
        result.outline = polygonsToPath (sheet);
        result.engraving = engravingOn (sheet);
        result.pieces = (int) pieces.size();

        for (size_t i = 1; i < pieces.size(); ++i)
            result.loosePieces.addPath (polygonsToPath (pieces[i]));

        if (result.pieces != 1)
            result.warning = settings.autoSupports
                                 ? "Loose pieces remain. Add a bridge or choose another support pattern."
                                 : "Loose pieces remain. Add bridges or enable automatic supports.";
    }

private:
    KelvaneSheetResult& result;
    const KelvaneTextSheet& settings;
    const double width, height;
    const SheetNeighbours& neighbours;
    const CancelCallback& cancelled;
    SharedCancel cancel;

    Polygons outer;      // the sheet area
    SheetArea area;      // the same, for what has to stay on it
    Polygons inner;      // the area inside the borders, which shapes may change
    Polygons sheet;      // the material so far
    Polygons engraved;   // all that the shapes engrave
    Polygons emptySheet; // before the first shape
    bool isFullSheet = true;
    ComposedShapes composed;
    std::vector<Polygons> pieces;
    std::vector<Polygons> unsupported; // the pieces before the automatic bars
    BridgeSpans drawnSpans, automaticSpans;

    /** Along the edge of a sheet that was cut to a shape, artwork can leave strips without any width, which rounding
        lets pass for a connection. */
    void separatePieces()
    {
        if (area.isPlain())
            return;

        auto separated = pieces;
        separateOutlines (separated, narrowestMM);

        if (separated.size() > pieces.size())
            setPieces (std::move (separated));
    }

    void setPieces (std::vector<Polygons> newPieces)
    {
        pieces = std::move (newPieces);
        sheet = joinPieces (pieces);
    }

    /** Loose pieces that none of the bars comes near, however it bends. */
    int countPiecesOutOfReach (const KelvaneBridgeList& bridges) const
    {
        const auto isOutOfReach = [&] (const Polygons& piece)
        {
            const auto comesNear = [&, box = boundsOf (piece.front())] (const KelvaneBridge& bridge)
            {
                const auto bar = segmentOf (bridge, true);
                return squaredGap (box, { bar.start.toDouble(), bar.end.toDouble() }) <= square (3 * bar.widthMM);
            };

            return std::none_of (bridges.begin(), bridges.end(), comesNear);
        };

        return pieces.empty() ? 0 : (int) std::count_if (pieces.begin() + 1, pieces.end(), isOutOfReach);
    }

    void removeSupports()
    {
        result.solvedBridges.clear();
        result.automaticBridgeMaterial.clear();
        automaticSpans.clear();
        setPieces (unsupported);
    }

    Path engravingOn (const Polygons& material) const
    {
        return engraved.empty() ? Path() : polygonsToPath (intersectPolygons (unitePolygons (engraved), material));
    }

    BridgeSegment segmentOf (const KelvaneBridge& bridge, bool extend) const
    {
        const auto w = (float) width, h = (float) height;
        return {
            { bridge.x1 * w, bridge.y1 * h }, { bridge.x2 * w, bridge.y2 * h }, extend, settings.bridgeMM * bridge.width
        };
    }

    SupportJoins shortestJoins() const { return solveShortestJoins (pieces, 0, cancelled, settings.bridgeMM); }

    SupportJoins plannedJoins()
    {
        const auto pattern = settings.supportPattern;

        if (SupportPattern::isDirectional (pattern))
            return directionalJoins();

        if (SupportPattern::isEachPiece (pattern))
            return eachPieceJoins();

        switch (pattern)
        {
            case SupportPattern::stronger: return strongJoins (StrongSupportSettings::stronger (settings.scale));
            case SupportPattern::strong: return strongJoins (StrongSupportSettings::strong());
            case SupportPattern::smart: return smartJoins();
            default: return shortestJoins();
        }
    }

    SupportJoins directionalJoins()
    {
        std::vector<ShapeRegion> regions;

        if (settings.supportPattern != SupportPattern::fourSides)
            regions = findShapeRegions (composed, emptySheet, cancelled);

        auto supports =
            planDirectionalSupports (regions, pieces, settings.supportPattern, settings.bridgeMM, cancelled);
        result.internalSupports = supports.internal;
        return std::move (supports.joins);
    }

    SupportJoins eachPieceJoins() const
    {
        using namespace SupportPattern;
        const auto pattern = settings.supportPattern;
        const EachPiecePattern joins { pattern != eachOneVertical && pattern != eachTwoVertical,
                                       pattern == eachTwoHorizontal || pattern == eachTwoVertical,
                                       pattern == eachBothWays };
        return planEachPieceSupports (pieces, joins, settings.bridgeMM, cancelled);
    }

    SupportJoins strongJoins (const StrongSupportSettings& strongSettings)
    {
        try
        {
            return planStrongSupports (pieces, area, drawnSegments(),
                                       { [this] { return extraSegments(); }, neighbours.areExtraBridgesKnown,
                                         neighbours.haveExtraBridgesChanged },
                                       strongSettings, settings.bridgeMM, settings.scale, cancelled);
        }
        catch (const std::exception& error)
        {
            fallBack ("Strong", error);
            return shortestJoins();
        }
    }

    SupportJoins smartJoins()
    {
        const auto shortest = shortestJoins();
        auto joins = shortest;

        try
        {
            planSmartSupports (pieces, drawnSegments(), joins, settings.bridgeMM, settings.scale, cancelled);
            return joins;
        }
        catch (const std::exception& error)
        {
            fallBack ("Smart", error);
            return shortest;
        }
    }

    /** Called while handling a planner's error: passes it on when the build was cancelled, else notes it for the user.
     */
    void fallBack (const char* planner, const std::exception& error)
    {
        if (cancelled && cancelled())
            throw;

        result.warning =
            String (planner) + " supports could not be solved (" + error.what() + "); the shortest joins were used.";
    }

    std::vector<BridgeSegment> drawnSegments() const
    {
        std::vector<BridgeSegment> segments;

        for (auto& bridge : settings.bridges)
            segments.push_back (segmentOf (bridge, bridge.automatic));

        return segments;
    }

    std::vector<BridgeSegment> extraSegments() const
    {
        std::vector<BridgeSegment> segments;

        if (neighbours.getExtraBridges)
            for (auto& bridge : neighbours.getExtraBridges())
                segments.push_back (segmentOf (bridge, false));

        return segments;
    }

    /** Pieces smaller than a bridge is wide are not worth a bar to the strong planner. */
    void dropTinyPieces()
    {
        const auto isTiny = [this] (const Polygons& piece)
        { return std::abs (signedArea (piece.front())) < settings.bridgeMM * settings.bridgeMM; };

        if (! pieces.empty())
            pieces.erase (std::remove_if (pieces.begin() + 1, pieces.end(), isTiny), pieces.end());

        sheet = joinPieces (pieces);
    }

    static std::vector<Polygons> cutHairlines (const Polygons& material, const Polygons& hairlines)
    {
        constexpr double crumbArea = 0.05;
        auto parts = combineIntoPieces (ClipType::Difference, material, hairlines, narrowestMM);

        while (parts.size() > 1 && signedArea (parts.back().front()) < crumbArea)
            parts.pop_back();

        return parts;
    }

    /** A bar that the hairlines cut through would be a burr and no support. Lays the bars again without those, and ties
        what they held anew; false when there is none. */
    bool replaceCutBars (const Polygons& hairlines)
    {
        if (hairlines.empty())
            return false;

        const PolygonClipper material (sheet), cuts (hairlines);
        const auto internal = (size_t) result.internalSupports;
        KelvaneBridgeList sound;

        for (size_t i = 0; i < result.solvedBridges.size(); ++i)
            if (! isBarCutThrough (segmentOf (result.solvedBridges[i], true), material, cuts))
                sound.push_back (result.solvedBridges[i]);
            else if (i < internal)
                --result.internalSupports;

        if (sound.size() == result.solvedBridges.size())
            return false;

        removeSupports();
        applyBridges (sound);
        applyBridges (bridgesFor (shortestJoins()));
        return true;
    }

    /** Bars can still meet thin material so that next to nothing holds it. Such places are cut, and what hung on them
        gets a bar of its own; what still hangs loosely after a few rounds is reported as a loose piece. */
    void mendWeakPlaces (Polygons hairlines)
    {
        constexpr int mostRounds = 3;

        for (int round = 0; ! hairlines.empty(); ++round)
        {
            std::vector<Polygons> parts;
            SupportJoins joins;

            for (auto& piece : pieces)
            {
                throwIfCancelled (cancelled);
                auto partsOfPiece = cutHairlines (piece, hairlines);
                const auto more = solveShortestJoins (partsOfPiece, 0, cancelled, settings.bridgeMM);
                joins.insert (joins.end(), more.begin(), more.end());
                std::move (partsOfPiece.begin(), partsOfPiece.end(), std::back_inserter (parts));
            }

            if (joins.empty())
                return;

            setPieces (std::move (parts));

            if (round == mostRounds)
                return;

            applyBridges (bridgesFor (joins));
            hairlines = findHairlines (sheet, cancelled);
        }
    }

    /** Those that hold more than a splinter, which may hang on its own tip. */
    Polygons findNecks() const
    {
        constexpr double splinterArea = 25;
        return findWeakNecks (sheet, jmax (splinterArea, square (settings.bridgeMM)), cancelled);
    }

    /** For what is loose without the joins, and as wide as the pattern has them. */
    SupportJoins tiesFor (const SupportJoins& joins) const
    {
        auto ties = tieLoosePieces (pieces, joins, area, settings.bridgeMM);
        const auto pattern = settings.supportPattern;

        if (pattern == SupportPattern::smart || pattern == SupportPattern::strong)
            for (auto& tie : ties)
                tie.width = (float) bridgeWidthFactor (jmin (netArea (pieces[tie.piece]), netArea (pieces[tie.holder])),
                                                       settings.bridgeMM, settings.scale);

        return ties;
    }

    /** On a sheet that was cut to a shape, the edge would cut some bars away. What they were to hold is tied anew. */
    KelvaneBridgeList bridgesOnSheet (SupportJoins joins)
    {
        auto bridges = bridgesFor (joins);

        if (area.isPlain())
            return bridges;

        const PolygonClipper material (sheet), sheetArea (outer);
        const auto internal = (size_t) result.internalSupports;
        SupportJoins keptJoins;
        KelvaneBridgeList kept;

        for (size_t i = 0; i < joins.size(); ++i)
            if (staysOnSheet (segmentOf (bridges[i], false), sheetArea, material))
            {
                keptJoins.push_back (joins[i]);
                kept.push_back (bridges[i]);
            }
            else if (i < internal)
                --result.internalSupports;

        if (kept.size() < bridges.size())
        {
            const auto ties = bridgesFor (tiesFor (keptJoins));
            kept.insert (kept.end(), ties.begin(), ties.end());
        }

        return kept;
    }

    KelvaneBridgeList bridgesFor (const SupportJoins& joins) const
    {
        const EdgeTree material (sheet), sheetArea (outer);
        const auto w = (float) width, h = (float) height;
        KelvaneBridgeList bridges (joins.size());

        SharedCancel::forEach (joins.size(),
                               [&] (size_t i)
                               {
                                   auto& join = joins[i];
                                   auto start = join.start(), end = join.end();
                                   extendToFirmMaterial (start, end, material, settings.bridgeMM * join.width);
                                   extendToFirmMaterial (end, start, material, settings.bridgeMM * join.width);
                                   moveBarOntoSheet (start, end, settings.bridgeMM * join.width, sheetArea, material);
                                   bridges[i] = { start.x / w, start.y / h, end.x / w, end.y / h, true, join.width };
                               });

        return bridges;
    }

    void applyBridges (const KelvaneBridgeList& bridges)
    {
        result.solvedBridges.insert (result.solvedBridges.end(), bridges.begin(), bridges.end());
        result.supports = (int) result.solvedBridges.size() - result.internalSupports;

        if (bridges.empty())
            return;

        std::vector<BridgeSegment> segments;

        for (auto& bridge : bridges)
            segments.push_back (segmentOf (bridge, true));

        auto bars = shapeBridgeBars (sheet, segments, settings.bridgeMM, cancelled, &outer);
        automaticSpans.insert (automaticSpans.end(), bars.spans.begin(), bars.spans.end());

        const auto material = intersectPolygons (unitePolygons (bars.polygons), outer);
        throwIfCancelled (cancelled);
        result.automaticBridgeMaterial.addPath (polygonsToPath (subtractNearby (material, PolygonClipper (sheet))));
        throwIfCancelled (cancelled);
        setPieces (combineIntoPieces (ClipType::Union, sheet, material, narrowestMM));
    }

    /** The fillets of some bars, cut to the sheet and added to the material that those bars brought. */
    BridgeFillets addFilletsOf (const BridgeSpans& spans, Path& barMaterial) const
    {
        auto fillets = buildBridgeFillets (sheet, spans, settings.bridgeMM, cancelled);

        if (fillets.polygons.empty())
            return {};

        fillets.polygons = intersectPolygons (unitePolygons (fillets.polygons), outer);
        fillets.overlaps = intersectPolygons (fillets.overlaps, outer);
        barMaterial = polygonsToPath (unitePolygons (pathToPolygons (barMaterial), fillets.polygons));
        return fillets;
    }
};
}

KelvaneSheetResult buildSheetGeometry (const std::vector<KelvaneSheetShape>& shapes, bool fullSheet, double widthMM,
                                       double heightMM, const KelvaneTextSheet& settings,
                                       const CancelCallback& cancelled, bool planSupports, const Path* sheetOutline,
                                       const KelvaneSheetSolution* previousSolution, const SheetNeighbours& neighbours)
{
    KelvaneSheetResult result;

    try
    {
        throwIfCancelled (cancelled);

        if (! (std::isfinite (widthMM) && std::isfinite (heightMM) && widthMM > 0 && heightMM > 0))
            throw std::runtime_error ("Invalid sheet dimensions.");

        SheetBuild build (result, settings, widthMM, heightMM, neighbours, cancelled);
        build.prepareSheet (fullSheet, sheetOutline);
        build.applyShapes (shapes);

        if (! planSupports)
        {
            build.finishOutlineOnly();
            return result;
        }

        build.addDrawnBridges();
        build.settlePieces();

        if (build.wantsAutomaticSupports()
            && (previousSolution == nullptr || ! build.applySolution (*previousSolution)))
            build.planSupports();

        // One sheet in some hundreds gets another bar for a neck after this. Those behind it do not wait for that.
        build.passOnSupports (result.solvedBridges, true);
        build.addFillets();
        build.tieWhatHangsOnNecks();
        build.finish();
    }
    catch (const std::exception& error)
    {
        result.error = error.what();
    }

    return result;
}
