#include "framework/services/SxTamsoProRecommendedApp.h"

#include "framework/services/MakerWeb.h"
#include "framework/services/ShareListParts.h"

namespace
{
constexpr int mostApps = 20;
} // namespace

void SxTamsoProRecommendedApp::loadFromPropertySet (const SxPropertySet& set)
{
    bundleID = asFileIdentifier (set.getValue ("bundleID"));
    productName = set.getValue ("productName");
    IconURL = set.getValue ("IconURL");
    itunesURL = set.getValue ("itunesURL");
    DROIDURL = set.getValue ("DROIDURL");
    blacklistString = set.getValue ("blacklistString");
    blacklistEntries = splitBlacklist (blacklistString);
}

void SxTamsoProRecommendedApp::saveIcon() const { cacheAppIcon (bundleID, icon); }

std::vector<SxTamsoProRecommendedApp> loadRecommendedApps (const String& listAddress, const String& bundleIdentifier,
                                                           const CancelCallback& cancelled)
{
    const auto count = downloadPropertyList (listAddress, cancelled).getIntValue ("amountOfRecommendedApps");
    const auto folder = listAddress.upToLastOccurrenceOf ("/", true, false);
    std::vector<SxTamsoProRecommendedApp> apps;

    for (int i = 0; i < jmin (count, mostApps) && ! (cancelled && cancelled()); ++i)
    {
        SxTamsoProRecommendedApp app;
        app.loadFromPropertySet (downloadPropertyList (folder + String (i) + ".plist", cancelled));

        if (app.productName.isEmpty() || isOnBlacklist (bundleIdentifier, app.blacklistEntries))
            continue;

        app.loadIcon (cancelled);

        if (! app.iconFromCache)
            app.saveIcon();

        apps.push_back (std::move (app));
    }

    return apps;
}
