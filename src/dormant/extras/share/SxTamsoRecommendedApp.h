#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

/** Another program of the maker, whose picture the share panel shows as its banner. */
class SxTamsoRecommendedApp : public Button::Listener
{
public:
    /** Null changes nothing. */
    void readFrom (const DynamicObject* json);
    var toJson() const;

    /** From the folder of icons, or else from the web. */
    void loadIcon (const CancelCallback& = {});
    void saveIconToCache() const;

    void buttonClicked (Button*) override {}

    String bundleID; // serves as a file's name; empty when the list gave one that cannot
    String productName;
    Image icon;
    String IconURL, itunesURL, DROIDURL, productID;
    bool iconFromCache = false;
};

using RecommendedApps = std::vector<SxTamsoRecommendedApp>;

/** The programs of a JSON list that have an icon, without the one with that identifier; nothing when there is no list.
    Any thread. */
std::optional<RecommendedApps> downloadRecommendedApps (const String& address, const String& ownIdentifier,
                                                        const CancelCallback& = {});
