#pragma once

#include "engine/export/files/ExportLayers.h"

/** The picture to print for a piece, at 300 dots to the inch or what 8000 pixels give: the design inside the piece,
   white out to the cut line, nothing beyond it. A null image without a picture or a cut line. Any thread. */
Image renderPrintImage (const Image& documentPicture, Rectangle<float> pageMM, const Path& piece, const Path& cutLine,
                        bool mirrored);

/** The layers in their plain colours, as pressed vinyl looks, over the bounds of the piece. Null without layers. */
Image renderTransferPrint (const std::vector<KelvaneExportLayer>&, const Path& piece);
