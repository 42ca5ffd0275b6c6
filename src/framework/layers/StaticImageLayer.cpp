#include "framework/layers/StaticImageLayer.h"

SxImageRgbaBytes* StaticImageLayer::getRenderedImage (LayerRenderParams& request)
{
    setNeedsRender (false);

    if (image == nullptr)
        return nullptr;

    if (coverageMask == nullptr || coverageMask->width != image->width || coverageMask->height != image->height)
        coverageMask = makeRef<SxImageAlphaByte> (image->width, image->height);

    SxRect area = request.area;
    area.clipTo ({ 0, 0, (float) image->width - 1, (float) image->height - 1 });
    coverageMask->fillRect (area, 0);

    request.mask = coverageMask.get();
    return image;
}
