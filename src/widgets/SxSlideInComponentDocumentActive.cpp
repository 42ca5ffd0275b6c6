#include "widgets/SxSlideInComponentDocumentActive.h"

#include "widgets/AppHost.h"
#include "widgets/DocumentHost.h"

bool SxSlideInComponentDocumentActive::canModalEventBeSentToComponent (const Component* target)
{
    auto* host = AppHost::getInstance();
    auto* document = host != nullptr ? host->getDocumentHost() : nullptr;
    return document != nullptr && target == &document->getViewComponent();
}
