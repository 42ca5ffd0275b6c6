#pragma once

#include "framework/core/SxRect.h"
#include "framework/image/Compositing.h"
#include "framework/layers/LayerManagerCallback.h"
#include "framework/layers/SubLayer.h"
#include "framework/core/ExpandBounds.h"

/** A layer that paints as the sheets do: the stack below, with a half-transparent rectangle on top, and only inside the
    region that has changed. A board covers everything and is transparent around its rectangle. */
class PaintedLayer : public SubLayer
{
public:
    String getTypeName() override { return "PaintedLayer"; }
    std::unique_ptr<Layer> createInstance() override { return std::make_unique<PaintedLayer>(); }

    void paint (SxImageRgbaBytes& picture, const SxImageRgbaBytes& below, const SxRect& region) const
    {
        SxRect shape = rectangle;
        shape.clipTo (region);

        for (int y = (int) region.top; y <= (int) region.bottom; ++y)
        {
            for (int x = (int) region.left; x <= (int) region.right; ++x)
            {
                SxRgbaPixel pixel = isBoard ? SxRgbaPixel() : below.getPixel (x, y);

                if (rectangle.containsInclusive ({ (float) x, (float) y }))
                    blendPixelOver (pixel, colour);

                picture.setPixel (pixel, x, y);
            }
        }
    }

    void render (LayerRenderParams& request) override
    {
        const bool regionSuffices = workingImage != nullptr && workingImage->width == request.input->width
                                    && workingImage->height == request.input->height && ! isBoard;
        Layer::render (request);
        ++timesRendered;

        const SxRect whole (0, 0, (float) request.input->width - 1, (float) request.input->height - 1);
        SxRect region = regionSuffices ? request.area : whole;
        region.clipTo (whole);
        paint (*workingImage, *request.input, region);
    }

    SxRect rectangle { 0, 0, 9, 9 };
    SxRgbaPixel colour { 128, 255, 0, 0 };
    bool isBoard = false;
    int timesRendered = 0;
};

/** Gathers the area to draw again, as the main component does. */
class DirtyArea : public LayerManagerCallback
{
public:
    void layersChanged (Layer* layer, const SxRect* changed) override
    {
        ++reports;
        lastLayer = layer;

        if (changed == nullptr)
            whole = true;
        else
            expandBounds (area, *changed);
    }

    void layerSelectionChanged (Layer*) override { ++selectionReports; }

    const SxRect* get() const { return whole ? nullptr : &area; }

    void reset()
    {
        area = kUnsetRect;
        whole = false;
    }

    SxRect area = kUnsetRect;
    bool whole = false;
    Layer* lastLayer = nullptr;
    int reports = 0;
    int selectionReports = 0;
};
