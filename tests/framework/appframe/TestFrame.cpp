#include "TestFrame.h"

#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/core/SxPropertySet.h"

#include <cstdlib>

void ColourLayer::render (LayerRenderParams& request)
{
    Layer::render (request);
    workingImage->copyPixelsFrom (*request.input);
    workingImage->fillRect ({ 0, 0, (float) workingImage->width / 4, (float) workingImage->height - 1 },
                            { 255, (juce::uint8) red, 0, 0 });
}

void ColourLayer::saveToPropertySet (SxPropertySet& set, LayerSaveOptions options)
{
    Layer::saveToPropertySet (set, options);
    set.setIntValue ("red", red);
}

void ColourLayer::loadFromPropertySet (SxPropertySet& set, LayerSaveOptions options)
{
    Layer::loadFromPropertySet (set, options);
    red = set.getIntValue ("red", 1);
}

void TestComponent::createEffects()
{
    auto* prototype = new ColourLayer();
    addLayerPrototype (prototype);
    registerEffect (prototype);
}

void TestComponent::openProjectWithPrompt (const File& file)
{
    if (hasUnsavedChanges())
        askToSave (file.getFullPathName(), [=] { loadProject (file); });
    else
        loadProject (file);
}

Frame::Frame (std::function<std::unique_ptr<TestComponent>()> makeComponent)
    : folder (File::createTempFile ("frame"))
{
    folder.createDirectory();
    setenv ("HOME", folder.getFullPathName().toRawUTF8(), 1);

    dialogs = TestDialogs::install();
    app = makeComponent();
    window = std::make_unique<TamsoMainWindow> (app.get());
    app->startUp();
    runMessages (300);
}

Frame::~Frame()
{
    app->prepareForShutdown();
    window = nullptr;
    app = nullptr;
    AppDialogs::replace (nullptr);
    folder.deleteRecursively();
}

void Frame::finishWork() const
{
    runMessages();
    EXPECT_TRUE (waitUntil ([this] { return ! app->isBusy() && ! app->isShowingActivityContainer(); }));
}

void Frame::newDocument (int width, int height)
{
    app->originalImage = makeRef<SxImageRgbaBytes> (width, height);
    app->originalImage->fill ({ 255, 0, 0, 0 });
    app->originalImage->fillRect ({ 0, 0, (float) width / 2, (float) height - 1 }, { 255, 255, 255, 255 });
    app->prepareWorkingImage();
    finishWork();
}
