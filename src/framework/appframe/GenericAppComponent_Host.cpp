#include "framework/appframe/GenericAppComponent.h"

#include "framework/appframe/AppDialogs.h"
#include "framework/appframe/files/PluginExchange.h"
#include "framework/core/OutsideText.h"
#include "framework/core/ReplaceFile.h"
#include "framework/core/SxPropertySet.h"
#include "framework/image/ColourProfile.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerManager.h"
#include "framework/widgets/host/LaunchKind.h"

#include <cstdlib>

// Working for a photo editor that has started the program as its plug-in.

namespace
{
constexpr int requestUnreadable = 174; // the exit code that hosts know
constexpr int replyComplete = 32;

File exchangeFile (const char* name) { return File::getSpecialLocation (File::userHomeDirectory).getChildFile (name); }
File imageFile() { return exchangeFile (".TamsoImg.dat"); }
File flagFile() { return exchangeFile (".TamsoFlag.dat"); }
File dataFile() { return exchangeFile (".TamsoData.dat"); }
File actionFile() { return exchangeFile (".TamsoActionData.dat"); }

/** There is nothing to work on and nobody to tell. */
[[noreturn]] void endForHost() { std::_Exit (requestUnreadable); }

bool canBeOpened (const File& file) { return file.existsAsFile() && file.hasWriteAccess(); }
}

bool GenericAppComponent::hasExchangeFiles() const
{
    const auto& hosts = LaunchKind::exchangeFileHosts;
    return std::find (std::begin (hosts), std::end (hosts), launchKind) != std::end (hosts);
}

void GenericAppComponent::checkExchangeFiles() const
{
    if (! canBeOpened (flagFile()) || ! canBeOpened (imageFile()))
        endForHost();
}

void GenericAppComponent::reloadImageFromHost()
{
    hostRequest = std::make_unique<HostRequest>();

    if (! readHostRequest (imageFile(), *hostRequest))
        endForHost();

    originalImage = makeRef<SxImageRgbaBytes> (*hostRequest->picture);

    if (! convertColours (*originalImage, hostRequest->colourProfile, true))
        hostRequest->colourProfile.reset();

    // It has no file; the last session's would be saved over.
    userSettings->setValue ("ImagePath", "");

    {
        const ScopedValueSetter<bool> scope (keepsStackEmpty, isLayeredFrame());
        prepareWorkingImage();
    }

    hostPictureOpened();
    renderPreview();

    if (hostRequest->replaysActions)
        applyHostActionData();
}

void GenericAppComponent::applyHostActionData()
{
    oneShotProcessing = true;

    SxPropertySet actions;
    const auto xml = parseXmlText (actionFile().loadFileAsString());

    // The plain picture would look like a success.
    if (xml == nullptr || ! xml->hasTagName ("plist"))
        return endHostLaunch (false);

    actions.restoreFromPlist (*xml);

    if (isLayeredFrame())
    {
        clearCanvas();

        if (! layerManager->loadFromPropertySet (actions, this, {}, false))
            return endHostLaunch (false);

        refreshLayerPanel();
    }
    else
    {
        setSelectedCategoryByName (hostRequest->category, 0, false);

        for (auto* prototype : getCurrentEffectEntry())
            if (prototype->getTypeName() == actions.getValue ("EffectName"))
                applyEffectLayer (prototype, false);

        if (auto* layer = layerManager->getFirstEffectLayer())
            layer->loadFromPropertySet (actions, {});
    }

    saveImage();
}

String GenericAppComponent::createActionData()
{
    const ScopedValueSetter<bool> scope (writingActionData, true);
    SxPropertySet actions;
    auto* layer = layerManager->getFirstEffectLayer();

    if (isLayeredFrame())
        layerManager->saveToPropertySet (actions, {});
    else if (layer != nullptr)
        layer->saveToPropertySet (actions, {});

    actions.setStringValue ("EffectName", layer != nullptr ? layer->getTypeName() : String());
    return actions.createPlist()->toString();
}

void GenericAppComponent::replyToHost()
{
    bool written = false;

    if (auto result = renderHighResolution (false); result != nullptr)
    {
        result = makeRef<SxImageRgbaBytes> (*result);
        convertColours (*result, hostRequest->colourProfile, false);

        // The host takes the data file as the sign that the reply is there.
        const int complete = (int) ByteOrder::swapIfBigEndian ((juce::uint32) replyComplete);
        written = (! dataFile().exists() || dataFile().deleteFile())
                  && writeHostReply (imageFile(), *hostRequest, *result, getProductDisplayName(), createActionData())
                  && replaceFile (dataFile(), &complete, sizeof (complete));
    }

    if (written || oneShotProcessing)
        return endHostLaunch (written);

    dataFile().deleteFile();
    AppDialogs::warnAfterWork ("Save Photo",
                               "The picture could not be handed back. Make room on the disk and try again.");
}

void GenericAppComponent::endHostLaunch (bool replied)
{
    if (! replied)
    {
        dataFile().deleteFile();
        JUCEApplicationBase::getInstance()->setApplicationReturnValue (1);
    }

    JUCEApplicationBase::quit();
}
