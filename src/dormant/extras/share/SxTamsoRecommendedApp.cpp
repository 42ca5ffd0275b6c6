#include "dormant/extras/share/SxTamsoRecommendedApp.h"

#include "framework/core/OutsideText.h"
#include "framework/services/MakerWeb.h"
#include "framework/services/ShareListParts.h"

constexpr int mostApps = 20; // each may cost a request

void SxTamsoRecommendedApp::readFrom (const DynamicObject* json)
{
    if (json == nullptr)
        return;

    bundleID = asFileIdentifier (json->getProperty ("bundleID"));
    productName = json->getProperty ("productName");
    IconURL = json->getProperty ("IconURL");
    itunesURL = json->getProperty ("itunesURL");
    DROIDURL = json->getProperty ("DROIDURL");
    productID = json->getProperty ("PRODUCTID");
}

var SxTamsoRecommendedApp::toJson() const
{
    const DynamicObject::Ptr json = new DynamicObject();
    json->setProperty ("bundleID", bundleID);
    json->setProperty ("productName", productName);
    json->setProperty ("IconURL", IconURL);
    json->setProperty ("itunesURL", itunesURL);
    json->setProperty ("DROIDURL", DROIDURL);
    json->setProperty ("productID", productID);
    return json.get();
}

void SxTamsoRecommendedApp::saveIconToCache() const { cacheAppIcon (bundleID, icon); }

std::optional<RecommendedApps> downloadRecommendedApps (const String& address, const String& ownIdentifier,
                                                        const CancelCallback& cancelled)
{
    const auto reply = requestFromWeb (URL (address), HttpMethod::get, cancelled);
    const auto list = parseJsonText (String::createStringFromData (reply.getData(), (int) reply.getSize()));

    if (! list.isArray())
        return std::nullopt;

    RecommendedApps apps;

    for (int i = 0; i < jmin (list.size(), mostApps) && ! (cancelled && cancelled()); ++i)
    {
        SxTamsoRecommendedApp app;
        app.readFrom (list[i].getDynamicObject());

        if (app.bundleID.isNotEmpty() && app.bundleID.equalsIgnoreCase (ownIdentifier))
            continue;

        app.loadIcon (cancelled);

        if (! app.iconFromCache)
            app.saveIconToCache();

        if (app.icon.isValid())
            apps.push_back (app);
    }

    return apps;
}
