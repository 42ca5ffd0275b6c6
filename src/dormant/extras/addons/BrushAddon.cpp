#include "dormant/extras/addons/BrushAddon.h"

#include "dormant/extras/addons/BrushControls.h"
#include "dormant/extras/tools/SxBrushTool.h"
#include "framework/image/Compositing.h"
#include "framework/image/ResampleMode.h"

float BrushAddon::sharedBrushSize = usualBrushSize;

BrushAddon::BrushAddon (Layer* layer, int fill)
    : AddonCallback (layer)
    , initialFill (fill)
{
}

// Tools

void BrushAddon::attach (Layer* layer)
{
    constexpr float softness = 0.2f;
    brushOnTool = createBrushTool<SxBrushTool> (false, softness, paintMaskTooltip);
    brushOffTool = createBrushTool<SxBrushTool> (true, softness, eraseMaskTooltip);

    for (auto* tool : { brushOnTool, brushOffTool })
    {
        tool->brushCallback = this;
        layer->addTool (tool, true);
    }

    sizeSlider1 = addMaskOptions (*brushOnTool, *layer, 1, sharedBrushSize);
    sizeSlider2 = addMaskOptions (*brushOffTool, *layer, 2, sharedBrushSize);
    applyBrushSize();
}

void BrushAddon::destroyEffectUI()
{
    brushOnTool = brushOffTool = nullptr;
    sizeSlider1 = sizeSlider2 = nullptr;
}

void BrushAddon::applyBrushSize()
{
    if (brushOnTool == nullptr)
        return;

    brushOnTool->setBrushSize (sharedBrushSize);
    brushOffTool->setBrushSize (sharedBrushSize);
    showBrushSize (sizeSlider1, sharedBrushSize);
    showBrushSize (sizeSlider2, sharedBrushSize);
}

bool BrushAddon::controlChanged (Component* control)
{
    if (auto* slider = dynamic_cast<Slider*> (control);
        slider != nullptr && slider->getName() == "manualBrushSizeSlider")
    {
        sharedBrushSize = (float) slider->getValue();
        applyBrushSize();
    }

    return false;
}

bool BrushAddon::keyPressed (int keyCode)
{
    if (brushOnTool == nullptr || ! stepBrushSize (sharedBrushSize, keyCode))
        return false;

    applyBrushSize();
    return true;
}

// The mask

void BrushAddon::sourceImageChanged (SxImageRgbaBytes* image, bool)
{
    paintMask = image != nullptr ? makeRef<SxImageAlphaByte> (image->width, image->height) : nullptr;

    if (paintMask != nullptr && initialFill != 0)
        paintMask->invert();

    for (auto* tool : { brushOnTool, brushOffTool })
        if (tool != nullptr && tool->isActive())
            tool->refreshToolState();
}

void BrushAddon::applyMask (const LayerRenderParams& request, SxImageRgbaBytes& target,
                            const SxImageRgbaBytes* overlay) const
{
    const auto whole = [] (auto& raster) { return SxRect (0, 0, (float) raster.width - 1, (float) raster.height - 1); };

    if (overlay == nullptr || overlay->getNumPixels() == 0 || target.getNumPixels() == 0)
        return;

    SxRect region = request.area;
    region.clipTo (whole (target));

    if (request.input != nullptr)
        target.copyRegionFrom (*request.input, region, { region.left, region.top });

    if (paintMask == nullptr)
        return;

    auto mask = paintMask;

    // The mask keeps the preview's size while the picture is rendered at another.
    if (mask->width != target.width || mask->height != target.height)
    {
        mask = makeRef<SxImageAlphaByte> (target.width, target.height);
        mask->drawFrom (*paintMask, whole (*paintMask), whole (*mask), ResampleMode::automatic);
    }

    region.clipTo (whole (*overlay));
    compositeThroughMask (target, *overlay, *mask, &region);
}
