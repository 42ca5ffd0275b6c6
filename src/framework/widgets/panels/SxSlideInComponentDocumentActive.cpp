#include "framework/widgets/panels/SxSlideInComponentDocumentActive.h"

#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

bool SxSlideInComponentDocumentActive::canModalEventBeSentToComponent (const Component* target)
{
    auto* host = AppHost::getInstance();
    auto* document = host != nullptr ? host->getDocumentHost() : nullptr;
    return document != nullptr && target == &document->getViewComponent();
}
