#include "framework/services/RecommendedApp.h"

#include "framework/services/ShareListParts.h"

void RecommendedApp::fetchIcon (HttpMethod method, const CancelCallback& cancelled)
{
    if (icon.isValid() || IconURL.isEmpty())
        return;

    icon = readCachedAppIcon (bundleID);
    iconFromCache = icon.isValid();

    if (! iconFromCache)
        icon = downloadPicture (IconURL, method, cancelled);
}
