#pragma once

#include "framework/services/SxTamsoNotification.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class SxAdvertisementCallback;
class SxCallOutBox;
class SxSetupTamsoNotifications;

/** Shows a message of the maker, each one once, in a call-out at the products button. Messages come from the folder of
    reminders or else from the feed, whose host is the setting "notificationAddress". An invisible child of the main
    component. */
class SxAdvertisementClass : public Component,
                             public Button::Listener,
                             public AsyncUpdater,
                             public SxControlChangedCallback
{
public:
    explicit SxAdvertisementClass (const String& bundleIdentifier);
    ~SxAdvertisementClass() override;

    /** Looks for a message in the background. Does nothing while one is on its way or on the screen. */
    virtual void checkForNotification();

    /** From the check until the message is dismissed or found not to be shown. */
    bool isBusy() const { return downloadThread != nullptr || currentNotification != nullptr; }

    virtual String getFeedAddress() const;
    virtual Array<File> listCachedNotificationFiles() const;
    virtual void loadCachedNotifications();
    virtual bool wasNotificationShown (const SxTamsoNotification& entry) const { return entry.wasShown(); }
    virtual void markNotificationShown (const SxTamsoNotification& entry) { entry.markShown(); }
    virtual void showNotification (const SxTamsoNotification&);
    virtual void closeNotificationPanel();
    virtual void dismissNotification();

    void buttonClicked (Button*) override;
    void controlChanged (Component*) override;
    void handleAsyncUpdate() override;

    SxAdvertisementCallback* advertisementCallback = nullptr; /**< not owned */

protected:
    /** Empty without a host. */
    static String onFeedHost (const String& path);

private:
    const String bundleIdentifier;
    bool cacheToLoad = true;
    std::vector<SxTamsoNotification> cachedNotifications;
    std::unique_ptr<SxTamsoNotification> currentNotification; // ready to be shown, or shown
    std::unique_ptr<Component> notificationPanel;
    std::unique_ptr<SxCallOutBox> notificationCallOut;
    std::unique_ptr<SxSetupTamsoNotifications> downloadThread;
};

/** The same for the second version of the feed. */
class SxShareMenuAdvertisementClass : public SxAdvertisementClass
{
public:
    using SxAdvertisementClass::SxAdvertisementClass;

    String getFeedAddress() const override { return onFeedHost ("/notify/v2/WinOS.tamsoNotification"); }
};
