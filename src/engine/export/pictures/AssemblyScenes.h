#pragma once

#include "engine/render/AssemblyScene.h"

struct KelvaneBoxPictureOptions;
struct KelvaneExportProject;
struct KelvaneLightboxPlan;
struct KelvaneSvgExportOptions;

// What the photo-like pictures show. Each gives nothing when no sheet is visible, and throws when a shape cannot be
// computed.

/** The piece put together as it is exported, at its heights.
    @param boxWood   for box and spacers; without one they are like the top sheet
    @param spacerMM  0 for spacers as thick as a sheet */
std::vector<KelvaneAssemblyPiece> buildAssembledStack (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                       const KelvaneLightboxPlan&, const String& boxWood = {},
                                                       double spacerMM = 0);

/** A lit box, even when the export makes none; fills in the scene around it. */
std::vector<KelvaneAssemblyPiece> buildDigitalBoxScene (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                        const KelvaneBoxPictureOptions&, KelvaneBoxScene&);

/** The Background card and the sheets as coloured paper in a shadow box; fills in the scene around it. */
std::vector<KelvaneAssemblyPiece> buildPapercutFrameScene (const KelvaneExportProject&, const KelvaneBoxPictureOptions&,
                                                           KelvaneBoxScene&);

/** The picture of a wood of the content pack; null when there is none of that name. */
Image loadWoodTexture (const String& name);

/** The wood of the table on which cut pieces lie. */
constexpr auto piecesTableWood = "golden_teak_t";

/** Cut pieces on a table that make one picture. */
struct KelvanePiecesGroup
{
    String label;
    KelvaneProductScene scene;
};

std::vector<KelvanePiecesGroup> collectPiecesPictureGroups (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                            const KelvaneLightboxPlan&);
