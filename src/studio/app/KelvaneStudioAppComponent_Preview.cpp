#include "studio/app/KelvaneStudioAppComponent.h"

#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/layers/LayerManager.h"

#include <cmath>

// The preview is drawn on the message thread, so that the stack is never drawn and changed at once.

void KelvaneStudioAppComponent::renderArea (const SxRect& area, bool) { layersChanged (nullptr, &area); }

void KelvaneStudioAppComponent::layersChanged (Layer*, const SxRect* area)
{
    if (renderSuspended || workingImage == nullptr)
        return;

    if (area == nullptr)
    {
        fullRenderWanted = true;
    }
    else if (! fullRenderWanted)
    {
        const bool isWaiting = previewUpdater.isUpdatePending() && dirtyArea != kUnsetRect;
        dirtyArea = isWaiting ? SxRect (jmin (dirtyArea.left, area->left), jmin (dirtyArea.top, area->top),
                                        jmax (dirtyArea.right, area->right), jmax (dirtyArea.bottom, area->bottom))
                              : *area;
    }

    previewPending = true;
    previewUpdater.triggerAsyncUpdate();
}

void KelvaneStudioAppComponent::updatePreviewNow() { previewUpdater.handleUpdateNowIfNeeded(); }

void KelvaneStudioAppComponent::drawPreview()
{
    // While the layers are at full size nothing may draw them; the end of that asks for a preview again.
    const auto mayDraw = [this] { return ! oneShotProcessing && workingImage != nullptr && ! renderSuspended; };

    // What settling changes is drawn now, too. It may take long, and another project may come meanwhile.
    if (mayDraw())
        fullRenderWanted |= settleSheets();

    if (mayDraw())
    {
        previewUpdater.cancelPendingUpdate();

        SxRect area (std::floor (dirtyArea.left), std::floor (dirtyArea.top), std::ceil (dirtyArea.right),
                     std::ceil (dirtyArea.bottom));
        area.clipTo ({ 0, 0, (float) workingImage->width - 1, (float) workingImage->height - 1 });

        layerManager->fullResolution = false;
        previewImage = layerManager->flatten (fullRenderWanted ? nullptr : &area);

        if (! fullRenderWanted && previewImage != nullptr && documentView->getDocumentImage() == previewImage.get())
            documentView->refreshArea (area);
        else
            setDocumentImage (previewImage.get());
    }

    fullRenderWanted = false;
    previewPending = false;
    removeActivityContainer();
}

void KelvaneStudioAppComponent::prepareWorkingImage()
{
    GenericAppComponentLayers::prepareWorkingImage();
    previewImage = nullptr;
    renderPreview();
}

SxRef<SxImageRgbaBytes> KelvaneStudioAppComponent::renderHighResolution (bool refreshPreview,
                                                                         SxRef<SxImageRgbaBytes> original)
{
    previewUpdater.cancelPendingUpdate();
    return GenericAppComponentLayers::renderHighResolution (refreshPreview, original);
}
