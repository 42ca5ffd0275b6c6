#pragma once

#include "framework/core/SxPropertySet.h"
#include "framework/services/RecommendedApp.h"

/** Another program of the maker, as the share list recommends it. */
struct SxTamsoProRecommendedApp : RecommendedApp
{
    void loadFromPropertySet (const SxPropertySet&);

    void loadIcon (const CancelCallback& cancelled) { fetchIcon (HttpMethod::post, cancelled); }
    void saveIcon() const;

    String blacklistString; // products in which it is not recommended
    StringArray blacklistEntries;
};

/** Downloads the list, which holds only a count, and the records beside it: "0.plist", "1.plist" and so on. Leaves out
    what is not meant for the product with that identifier. */
std::vector<SxTamsoProRecommendedApp> loadRecommendedApps (const String& listAddress, const String& bundleIdentifier,
                                                           const CancelCallback&);
