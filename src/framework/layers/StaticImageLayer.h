#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/layers/Layer.h"

/** The bottom of every layer stack: the document's working image. */
class StaticImageLayer : public Layer
{
public:
    std::unique_ptr<Layer> createInstance() override { return std::make_unique<StaticImageLayer>(); }

    /** The image itself, and an empty mask of its size. */
    SxImageRgbaBytes* getRenderedImage (LayerRenderParams&) override;

    /** Not owned; set by whoever makes the layer. */
    SxImageRgbaBytes* image = nullptr;

private:
    SxRef<SxImageAlphaByte> coverageMask;
};
