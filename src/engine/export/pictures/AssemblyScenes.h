#pragma once

#include "engine/render/AssemblyScene.h"

struct KelvaneBoxPictureOptions;
struct KelvaneExportProject;
struct KelvaneSvgExportOptions;

// What the photo-like pictures of a lightbox show. Each gives nothing when no sheet is visible or a part cannot be
// built: there is nothing to picture then.

/** The piece put together as it is exported, at its heights.
    @param boxWood   for box and spacers; without one they are like the top sheet
    @param spacerMM  0 for spacers as thick as a sheet */
std::vector<KelvaneAssemblyPiece> buildAssembledStack (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                       const String& boxWood = {}, double spacerMM = 0);

/** A lit box, even when the export makes none; fills in the scene around it. */
std::vector<KelvaneAssemblyPiece> buildDigitalBoxScene (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                        const KelvaneBoxPictureOptions&, KelvaneBoxScene&);

/** Cut pieces on a table that make one picture. */
struct KelvanePiecesGroup
{
    String label;
    KelvaneProductScene scene;
};

std::vector<KelvanePiecesGroup> collectPiecesPictureGroups (const KelvaneExportProject&,
                                                            const KelvaneSvgExportOptions&);
