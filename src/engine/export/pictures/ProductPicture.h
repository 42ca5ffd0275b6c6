#pragma once

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/render/KelvaneAssemblyRender.h"

struct KelvaneBoxPictureOptions;
struct KelvaneExportProject;

// The photograph of a finished piece of any style but the lightbox.

/** Rays along each axis of a pixel, in pictures that are kept. */
constexpr int stackSamples = 4, tableSceneSamples = 6, litBoxSamples = 8;

/** What the photograph needs besides the document's picture; each style fills only what it shows. */
struct KelvaneProductPlan
{
    ProjectStyle style = lightboxStyle;
    int imageSize = 2400; // pixels
    Rectangle<float> pageMM;
    Path outline; // of the piece
    Path cutLine; // of a printed piece
    Image surfaceTexture;
    Image transferPrint;
    std::shared_ptr<KelvaneAssemblyRender::Prepared> papercutScene;
    KelvaneEdgeLitSign sign;
};

KelvaneProductPlan planProductPicture (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                       const KelvaneBoxPictureOptions& papercut, int imageSize);

/** Null when there is nothing to picture. */
Image renderProductPicture (const KelvaneProductPlan&, const Image& documentPicture);

/** The pieces on the table of a printed or transferred design, without any when there is no print. The document's
    picture decides what is left to chance, such as the colour of the shirt. */
KelvaneProductScene buildPrintedScene (const KelvaneProductPlan&, const Image& documentPicture);
