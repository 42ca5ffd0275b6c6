#pragma once

#include "framework/services/MakerWeb.h"

/** What every list of the maker's other programs tells of one, and its icon. */
struct RecommendedApp
{
    /** From the folder of icons, or else from the web. */
    void fetchIcon (HttpMethod, const CancelCallback&);

    String bundleID; // serves as a file's name; empty when the list gave one that cannot
    String productName;
    Image icon;
    String IconURL, itunesURL, DROIDURL;
    bool iconFromCache = false;
};
