#include "framework/services/SxAdvertisementClass.h"

#include "framework/services/MakerWeb.h"
#include "framework/services/SxAdvertisementCallback.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/host/AppHost.h"

namespace
{
constexpr int longerSide = 512, retryMs = 500;

bool isUserOccupied() { return Component::getCurrentlyModalComponent() != nullptr || isMouseDragging(); }
} // namespace

/** Completes one message, which is its own until the thread has ended. */
class SxSetupTamsoNotifications : public Thread
{
public:
    SxSetupTamsoNotifications (SxTamsoNotification entry, bool askFeed, const String& product, AsyncUpdater& owner)
        : Thread ("Maker's messages")
        , notification (std::move (entry))
        , fromFeed (askFeed)
        , bundleIdentifier (product)
        , advertisement (owner)
    {
    }

    ~SxSetupTamsoNotifications() override { stopThread (-1); }

    SxTamsoNotification notification;
    bool canBeShown = false;

private:
    void run() override
    {
        const CancelCallback cancelled = [this] { return threadShouldExit(); };

        if (fromFeed)
            notification.loadFromFeed (cancelled);

        canBeShown = notification.prepare (bundleIdentifier, cancelled);
        advertisement.triggerAsyncUpdate();
    }

    const bool fromFeed;
    const String bundleIdentifier;
    AsyncUpdater& advertisement;
};

SxAdvertisementClass::SxAdvertisementClass (const String& product)
    : bundleIdentifier (product)
{
}

SxAdvertisementClass::~SxAdvertisementClass() = default;

String SxAdvertisementClass::onFeedHost (const String& path)
{
    const auto host = getServiceSetting ("notificationAddress").trimCharactersAtEnd ("/");
    return host.isEmpty() ? String() : host + path;
}

String SxAdvertisementClass::getFeedAddress() const { return onFeedHost ("/notify/WinOS.tamsoNotification"); }

Array<File> SxAdvertisementClass::listCachedNotificationFiles() const
{
    auto files = SxTamsoNotification::getCacheFolder().findChildFiles (File::findFiles, true, "*.tamsoNotification");
    files.sort();
    return files;
}

void SxAdvertisementClass::loadCachedNotifications()
{
    for (auto& file : listCachedNotificationFiles())
    {
        SxTamsoNotification entry;
        entry.loadFromPropertySet (readPropertyList (file));

        if (entry.notificationID.isNotEmpty())
            cachedNotifications.push_back (std::move (entry));
    }
}

void SxAdvertisementClass::checkForNotification()
{
    if (std::exchange (cacheToLoad, false))
        loadCachedNotifications();

    SxTamsoNotification entry;
    entry.notificationURL = getFeedAddress();

    if (entry.notificationURL.isEmpty() || isBusy())
        return;

    const bool fromFeed = cachedNotifications.empty();

    if (! fromFeed)
    {
        entry = std::move (cachedNotifications.back());
        cachedNotifications.pop_back();
        entry.takeFromCache();
    }

    downloadThread = std::make_unique<SxSetupTamsoNotifications> (std::move (entry), fromFeed, bundleIdentifier, *this);
    downloadThread->startThread();
}

void SxAdvertisementClass::handleAsyncUpdate()
{
    if (const auto thread = std::move (downloadThread))
    {
        thread->waitForThreadToExit (-1);

        if (thread->canBeShown && ! wasNotificationShown (thread->notification))
            currentNotification = std::make_unique<SxTamsoNotification> (std::move (thread->notification));
    }

    if (currentNotification == nullptr || notificationCallOut != nullptr)
        return;

    if (! isUserOccupied())
        return showNotification (*currentNotification);

    Timer::callAfterDelay (retryMs,
                           [self = SafePointer<SxAdvertisementClass> (this)]
                           {
                               if (self != nullptr && self->downloadThread == nullptr)
                                   self->triggerAsyncUpdate();
                           });
}

void SxAdvertisementClass::showNotification (const SxTamsoNotification& entry)
{
    auto* host = AppHost::getInstance();
    auto* main = host != nullptr ? host->getMainComponent() : nullptr;

    if (main == nullptr)
        return;

    const auto& picture = entry.image;
    const auto side = jmax (picture.getWidth(), picture.getHeight());
    notificationPanel = std::make_unique<SxComponent>();
    notificationPanel->setSize (picture.getWidth() * longerSide / side + 1,
                                picture.getHeight() * longerSide / side + 1);

    auto* imageButton = new SxImageButton ("mainImageButton");
    notificationPanel->addAndMakeVisible (imageButton);
    imageButton->setImages (false, true, true, picture, 1.0f, {}, picture, 1.0f, {}, picture, 1.0f, {});
    imageButton->setBounds (notificationPanel->getLocalBounds());
    imageButton->addListener (this);

    auto* productsButton = main->findChildWithID ("productsButton");
    const auto target = productsButton != nullptr ? productsButton->getBounds() : main->getLocalBounds().withHeight (1);
    notificationCallOut = std::make_unique<SxCallOutBox> (*notificationPanel, target, main, true);
    notificationCallOut->closeListener = this;
    host->beginModalPanel (notificationCallOut.get());
}

void SxAdvertisementClass::buttonClicked (Button*)
{
    if (advertisementCallback != nullptr && currentNotification != nullptr
        && isWebAddress (currentNotification->navigateToURL))
        advertisementCallback->openAdvertisementURL (currentNotification->navigateToURL);

    dismissNotification();
}

void SxAdvertisementClass::controlChanged (Component* control)
{
    if (control == notificationCallOut.get())
        dismissNotification();
}

void SxAdvertisementClass::dismissNotification()
{
    if (const auto entry = std::move (currentNotification))
        markNotificationShown (*entry);

    closeNotificationPanel();
}

void SxAdvertisementClass::closeNotificationPanel()
{
    if (notificationCallOut == nullptr)
        return;

    notificationCallOut->closeListener = nullptr;
    notificationCallOut->setVisible (false);

    if (auto* host = AppHost::getInstance())
        host->endModalPanel (notificationCallOut.get());

    // The click that closes them still runs inside; a parent that goes meanwhile would delete the box, too.
    if (auto* parent = notificationCallOut->getParentComponent())
        parent->removeChildComponent (notificationCallOut.get());

    MessageManager::callAsync ([box = std::shared_ptr<Component> (std::move (notificationCallOut)),
                                panel = std::shared_ptr<Component> (std::move (notificationPanel))]() mutable
                               { box = nullptr; });
}
