#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/SxPropertySet.h"

/** Another program of the maker, as the share list recommends it. */
struct SxTamsoProRecommendedApp
{
    void loadFromPropertySet (const SxPropertySet&);

    /** From the folder of icons, or else from the web. */
    void loadIcon (const CancelCallback&);
    void saveIcon() const;

    String bundleID; // serves as a file's name
    String productName;
    Image icon;
    String IconURL, itunesURL, DROIDURL;
    String blacklistString; // products in which it is not recommended
    StringArray blacklistEntries;
    bool iconFromCache = false;
};

/** Downloads the list, which holds only a count, and the records beside it: "0.plist", "1.plist" and so on. Leaves out
    what is not meant for the product with that identifier. */
std::vector<SxTamsoProRecommendedApp> loadRecommendedApps (const String& listAddress, const String& bundleIdentifier,
                                                           const CancelCallback&);
