#include "framework/appframe/GenericAppComponent.h"

#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/core/Attempt.h"
#include "framework/core/RectangleFitting.h"
#include "framework/appframe/document/SxUndo.h"
#include "framework/appframe/threads/RenderHiResActivityThread.h"
#include "framework/appframe/threads/RenderThread.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/StaticImageLayer.h"
#include "framework/presets/PresetManager.h"

// The user edits on a working image of limited size; the full-size result is rendered on demand.

namespace
{
/** For its scope the layers work on the original instead of the working image. */
class FullResolutionScope
{
public:
    FullResolutionScope (LayerManager& manager, SxImageRgbaBytes* workingImage, SxImageRgbaBytes* originalImage)
        : layers (manager)
        , working (workingImage)
        , original (originalImage)
    {
        layers.beginFullResolution (working, original);
        useBase (original);
        layers.fullResolution = true;
    }

    ~FullResolutionScope()
    {
        layers.endFullResolution (working, original);
        useBase (working);
        layers.fullResolution = false;
    }

private:
    void useBase (SxImageRgbaBytes* image)
    {
        if (auto* base = layers.getBaseImageLayer())
        {
            base->image = image;
            base->setNeedsRender (true);
        }
    }

    LayerManager& layers;
    SxImageRgbaBytes* const working;
    SxImageRgbaBytes* const original;
};
}

void GenericAppComponent::releaseDocumentImages()
{
    if (documentView != nullptr)
        documentView->setDocumentImage (nullptr);

    originalImage = workingImage = previewImage = fullResolutionImage = nullptr;
}

SxRef<SxImageRgbaBytes> GenericAppComponent::makeWorkingImage() const
{
    if (originalImage == nullptr)
        return {};

    SxRect size (0, 0, (float) originalImage->width, (float) originalImage->height);
    aspectFitRectangle (size, getMaximumWorkingSize());

    auto image =
        makeRef<SxImageRgbaBytes> (jmax (1, (int) (size.right - size.left)), jmax (1, (int) (size.bottom - size.top)));
    image->resampleFrom (*originalImage, { 0, 0, (float) originalImage->width - 1, (float) originalImage->height - 1 },
                         { 0, 0, (float) image->width - 1, (float) image->height - 1 },
                         usesHighQualityDownscale() ? 4 : 1);
    return image;
}

void GenericAppComponent::replaceBaseLayer()
{
    auto base = std::make_unique<StaticImageLayer>();
    base->image = workingImage.get();
    layerManager->insertLayer (std::move (base), 0);
    documentView->setDocumentImage (workingImage.get());
    documentView->zoomToFit (false);
}

void GenericAppComponent::prepareWorkingImage()
{
    if (originalImage == nullptr)
        return;

    stopPreview();
    setActiveTool (nullptr);
    const auto image = makeWorkingImage();
    auto* base = layerManager->getBaseImageLayer();

    if (base != nullptr)
    {
        // The layer borrows the picture, so it lets go of the old one first.
        base->image = image.get();
        base->setNeedsRender (true);
    }

    const auto formerImage = std::exchange (workingImage, image);

    if (base == nullptr)
    {
        replaceBaseLayer();
    }
    else
    {
        const auto& layers = layerManager->getLayers();

        for (size_t i = 1; i < layers.size(); ++i)
            layers[i]->sourceImageChanged (image.get());

        documentView->setDocumentImage (image.get());
        documentView->zoomToFit (false);
    }

    undoHistory->clear();

    if (layerManager->getFirstEffectLayer() == nullptr && ! keepsStackEmpty)
        resetEffect();

    if (activeTool == nullptr)
        setActiveTool (getDefaultTool());

    if (presetManager != nullptr)
    {
        presetManager->resetPresetList();
        presetManager->buildContent();
    }

    startPresetThumbnails (2000);

    if (userSettings->getIntValue ("currentSaveCount_v2") > 5)
        checkForNotification();
}

void GenericAppComponent::setDocumentImage (SxImageRgbaBytes* image) { documentView->setDocumentImage (image); }

void GenericAppComponent::renderPreview() { layersChanged (nullptr, nullptr); }

void GenericAppComponent::renderArea (const SxRect& area, bool)
{
    // Brushes change what a layer draws without telling it.
    if (auto* layer = layerManager->getSelectedLayer())
        layer->setNeedsRender (true);

    layersChanged (nullptr, &area);
}

void GenericAppComponent::layersChanged (Layer*, const SxRect* area)
{
    if (renderSuspended || workingImage == nullptr || shutDown)
        return;

    previewPending = true;

    if (! RenderThread::start (*this, area != nullptr ? *area : kUnsetRect))
        previewDropped = true;
}

void GenericAppComponent::stopPreview()
{
    if (RenderThread::cancel())
        previewPending = false;
}

void GenericAppComponent::renderWorkingImageNow()
{
    stopPreview();
    layerManager->fullResolution = false;
    previewImage = layerManager->flatten();

    if (previewImage != nullptr)
        documentView->setDocumentImage (previewImage.get());
}

void GenericAppComponent::onRenderComplete()
{
    if (std::exchange (previewDropped, false))
        renderPreview();
}

void GenericAppComponent::flattenFullResolution()
{
    attempt ("No full-size picture", [this] { fullResolutionImage = layerManager->flatten(); });

    if (afterRenderHook != nullptr)
        attempt ("The full-size picture is not used", [this] { afterRenderHook (fullResolutionImage.get()); });
}

SxRef<SxImageRgbaBytes> GenericAppComponent::renderHighResolution (bool, SxRef<SxImageRgbaBytes> original)
{
    return renderFullSize (true, original != nullptr ? original : originalImage);
}

SxRef<SxImageRgbaBytes> GenericAppComponent::renderFullSize (bool inWindow, const SxRef<SxImageRgbaBytes>& original)
{
    if (original == nullptr || workingImage == nullptr || highResolutionRendering)
        return {};

    // Edits that wait for their timer would be committed with places of the wrong size.
    settleDocument();
    stopPreview();

    // The message loop goes on meanwhile; nothing it does may draw or change the layers.
    const auto hold = [this] (bool held)
    { highResolutionRendering = renderSuspended = documentView->fullResolutionRendering = held; };
    hold (true);
    fullResolutionImage = nullptr;

    {
        const ScopeGuard letGo { [=] { hold (false); } }; // also when there is no memory for the layers
        const FullResolutionScope scope (*layerManager, workingImage.get(), original.get());

        if (inWindow)
        {
            RenderHiResActivityThread window (*this);
            window.setStatusMessageNow ("Saving...");
            window.runThread();
        }
        else
        {
            flattenFullResolution();
        }
    }

    renderPreview();
    return fullResolutionImage;
}
