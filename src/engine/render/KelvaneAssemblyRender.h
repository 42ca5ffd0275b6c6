#pragma once

#include "engine/render/AssemblyScene.h"
#include "framework/core/Parallel.h"

/** Photo-like pictures of an assembled piece, made by casting rays.

    A scene is prepared first and rendered afterwards, as often as one likes but by one thread at a time; the same scene
    always gives the same bytes. Both steps are slow and neither needs the message thread. Preparing gives an empty
    pointer when there is nothing to show, and rendering that gives a null image. All pictures are opaque RGB.

    Whatever takes a CancelCallback asks it often, from several threads at once, and ends with Cancelled soon after it
    has said yes. A scene whose render was cancelled can be rendered again.
*/
namespace KelvaneAssemblyRender
{
struct Prepared;

/** The pieces at their heights on a flat ground, seen from straight above.
    @param size            pixels of the picture's longer side, 64 to 8192
    @param samplesPerAxis  1 to 8; a pixel takes the square of it */
std::shared_ptr<Prepared> prepareStack (const std::vector<KelvaneAssemblyPiece>&, int size, int samplesPerAxis,
                                        const CancelCallback& = {});

/** A box or a frame that stands on a table.
    @param size            pixels of the picture's longer side, 64 to 8192
    @param samplesPerAxis  1 to 16
    @param preview         coarser bounced light, for a picture that somebody is waiting for */
std::shared_ptr<Prepared> prepareLitBox (const std::vector<KelvaneAssemblyPiece>&, const KelvaneBoxScene&, int size,
                                         int samplesPerAxis, bool preview, const CancelCallback& = {});

/** Pieces laid out on a surface, in a picture of 3 : 2.
    @param width           64 to 8192 pixels
    @param samplesPerAxis  1 to 16 */
std::shared_ptr<Prepared> prepareScene (const KelvaneProductScene&, int width, int samplesPerAxis,
                                        const CancelCallback& = {});

/** @param maxWorkers  how many threads may share the work; 0 for one on each core */
Image render (const std::shared_ptr<Prepared>&, const CancelCallback& = {}, int maxWorkers = 0);

Image renderStack (const std::vector<KelvaneAssemblyPiece>&, int size, int samplesPerAxis);

/** A picture of 3 : 2 that needs no preparing; a null image without panels or when the artwork has no area. */
Image renderEdgeLitSign (const KelvaneEdgeLitSign&, int width, const CancelCallback& = {});

/** Paper layers, the lowest first, in a frame: a back card, foam between the layers where both can hold it, four bars.
    The layers lie between (0, 0) and the inner size. Nothing without layers or area.
    @param gaps  gets one range for each gap between two layers, with foam in it or not */
std::vector<KelvaneAssemblyPiece> stackPapercutLayers (const std::vector<KelvaneAssemblyPiece>& layers,
                                                       double innerWidthMM, double innerHeightMM, double spacerMM,
                                                       const FillType& frameFill,
                                                       std::vector<KelvaneBoxLayerRange>* gaps = nullptr);

/** A T-shirt that fits the artwork, with the artwork printed on it. */
KelvaneScenePiece makeTransferBlankPiece (const Image& artwork, double artworkWidthMM, double artworkHeightMM,
                                          Colour blankColour);
}
