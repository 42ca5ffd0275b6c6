#pragma once

#include "framework/services/RecommendedApp.h"

/** Another program of the maker, whose picture the share panel shows as its banner. */
class SxTamsoRecommendedApp : public RecommendedApp, public Button::Listener
{
public:
    /** Null changes nothing. */
    void readFrom (const DynamicObject* json);
    var toJson() const;

    void loadIcon (const CancelCallback& cancelled = {}) { fetchIcon (HttpMethod::get, cancelled); }
    void saveIconToCache() const;

    void buttonClicked (Button*) override {}

    String productID;
};

using RecommendedApps = std::vector<SxTamsoRecommendedApp>;

/** The programs of a JSON list that have an icon, without the one with that identifier; nothing when there is no list.
    Any thread. */
std::optional<RecommendedApps> downloadRecommendedApps (const String& address, const String& ownIdentifier,
                                                        const CancelCallback& = {});
