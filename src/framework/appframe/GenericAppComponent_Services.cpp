#include "framework/appframe/GenericAppComponent.h"

#include "framework/appframe/AppDialogs.h"
#include "framework/services/CrashReports.h"
#include "framework/services/SxAdvertisementClass.h"
#include "framework/services/SxGlobalRandomizeHintGlow.h"

// The maker's services in the frame. All of them are silent until a setting gives them an address.

void GenericAppComponent::addAdvertisement()
{
    advertisement = std::make_unique<SxAdvertisementClass> (getBundleIdentifier());
    advertisement->advertisementCallback = this;
    addChildComponent (*advertisement);
}

void GenericAppComponent::checkForNotification()
{
    if (advertisement != nullptr && ! oneShot)
        advertisement->checkForNotification();
}

void GenericAppComponent::askToSendCrashReport()
{
    const auto dump = takeNewCrashDump (*userSettings);

    if (dump == File())
        return;

    AppDialogs::get().ask ("Send Crash Report?",
                           getProductDisplayName()
                               + " ended unexpectedly. The report holds the crash dump and a "
                                 "description of this computer.",
                           false,
                           [this, dump] (int answer)
                           {
                               if (answer != 1)
                                   return;

                               SxEmailCrashesThread report ("SxInfoWizardControllerEmailThread", dump);
                               runWithSpinner ("Sending Report...", [&] { report.run(); });
                           });
}

void GenericAppComponent::showRandomizeHint()
{
    if (randomizeHint == nullptr)
        randomizeHint = std::make_unique<SxGlobalRandomizeHintGlow>();

    addChildComponent (*randomizeHint);
    randomizeHint->start (randomizeButton);
}

void GenericAppComponent::hideRandomizeHint() { randomizeHint = nullptr; }
