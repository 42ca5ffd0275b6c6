#pragma once

#include "engine/design/KelvaneDesign.h"

/** A Design sheet as the scene operations see it: a copy of its design and where it lies on the page. */
struct SceneSheetSnapshot
{
    KelvaneDesign design;
    AffineTransform designToPage;         // from the design's millimetres to those of the page
    bool changed = false;                 // has to be built again
    std::vector<Line<float>> pageBridges; // on the page: the solved ones of the last build, then the drawn ones
    std::vector<bool> keptBridges;        // the page bridges whose ends both stay; good hints for the next build
};

enum class SceneOperation
{
    removeHiddenMaterial = 1, // takes out what the sheets in front cover, without cutting a piece apart
    closeHiddenCuts,          // fills cuts that the sheets in front hide
    restoreSheets,            // removes what the other operations added
    subtractLayerInFront      // cuts the sheet directly in front out of every sheet behind the first two
};

/** Lengths in page millimetres. */
struct SceneSimplifySettings
{
    double visibleMargin = 1.0; // clearance around what can be seen, on top of the margin
    double minRemovableWidth = 1.0;
    double connectorWidthFactor = 1.5; // of the sheet's bridge width
    double coverInset = 0.5;           // of the covering sheets when cuts are closed, on top of the margin
    double outsideRatio = 0.5;         // largest share of a cut's outline that may lie outside the material
    double visibleErosion = 0.25;      // takes slivers away
    double slimErosion = 0.5;          // what a small visible piece has to survive
    double slimArea = 25.0;            // below this a piece is small, in square millimetres
    double padFactor = 1.5;            // half the side of the pad under a bridge's end, of the sheet's bridge width
    double margin = 0.2;
};

/** Carries an operation out on a stack of sheets, the last one in front. Each sheet gets at most one derived item,
   which takes the place of earlier ones; the caller builds the changed sheets.
    @returns the number of changed sheets
    @throws  Cancelled, or std::runtime_error with the text of a build that failed; discard the snapshots then */
int simplifySheetStack (std::vector<SceneSheetSnapshot>&, SceneOperation, const SceneSimplifySettings& = {},
                        const CancelCallback& = {});

/** The outline of the sheet without its items: the border frame. */
Path buildBareSheetOutline (const KelvaneDesign&);

/** The outline without supports; throws std::runtime_error with the build's error. */
KelvaneSheetResult buildSheetOrThrow (const KelvaneDesign&, const CancelCallback&);

/** An item named "Artwork" for paths in the design's millimetres. */
KelvaneDesignItem makeDerivedItem (const Path& outline, const Path& engrave, const KelvaneDesign&);
