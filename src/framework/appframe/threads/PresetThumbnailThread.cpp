#include "framework/appframe/threads/PresetThumbnailThread.h"

#include "framework/appframe/files/DocumentContainer.h"
#include "framework/core/SharedHelpers.h"
#include "framework/core/SxRect.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerManagerCallback.h"
#include "framework/layers/LayerSaveOptions.h"
#include "framework/layers/StaticImageLayer.h"
#include "framework/widgets/host/LayerCallback.h"

namespace
{
SxRef<SxImageRgbaBytes> shrunk (const SxImageRgbaBytes& picture)
{
    auto copy = makeRef<SxImageRgbaBytes> (picture);
    copy->shrinkToFit ({ 0, 0, 299, 299 });
    return copy;
}

/** A document of its own for each preset. */
struct Renderer : public LayerManagerCallback, public LayerCallback
{
    Renderer (SxImageRgbaBytes* source, float scaleToUse)
        : picture (source)
        , scale (scaleToUse)
    {
    }

    float getRenderScale() override { return scale; }
    void pushUndoState() override {}
    SxImageRgbaBytes* getSourceImage() override { return picture; }
    void setActiveTool (SxTool*) override {}

    SxImageRgbaBytes* const picture;
    const float scale;
};
}

PresetThumbnailThread::PresetThumbnailThread (std::vector<File> files, const SxImageRgbaBytes& source, Receiver r)
    : Thread ("Preset thumbnails")
    , presets (std::move (files))
    , picture (shrunk (source))
    , receiver (std::make_shared<Receiver> (std::move (r)))
    , renderScale ((float) picture->width / (float) jmax (1, source.width))
{
    startThread (Priority::low);
}

PresetThumbnailThread::~PresetThumbnailThread()
{
    signalThreadShouldExit();
    waitForThreadToExit (-1);
}

void PresetThumbnailThread::run()
{
    LayerSaveOptions options;
    options.otherLoader = options.presetFile = true;

    for (auto& file : presets)
    {
        SxPropertySet set;

        if (threadShouldExit())
            return;

        markTimingStart();

        if (! readContainerFile (file, set))
            continue;

        Renderer renderer (picture.get(), renderScale);
        LayerManager layers;
        layers.callback = &renderer;
        auto base = std::make_unique<StaticImageLayer>();
        base->image = picture.get();
        layers.insertLayer (std::move (base), 0);
        layers.loadFromPropertySet (set, &renderer, options, false);

        const auto result = layers.flatten();

        if (result == nullptr || threadShouldExit())
            continue;

        MessageManager::callAsync (
            [file, copy = makeRef<SxImageRgbaBytes> (*result), weak = std::weak_ptr<Receiver> (receiver)]
            {
                if (const auto alive = weak.lock())
                    (*alive) (file, copy);
            });
    }
}
