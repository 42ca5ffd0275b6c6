#include "framework/widgets/host/AppHost.h"

static AppHost* theHost = nullptr;

AppHost::~AppHost()
{
    if (theHost == this)
        theHost = nullptr;
}

AppHost* AppHost::getInstance() noexcept { return theHost; }
void AppHost::setInstance (AppHost* host) noexcept { theHost = host; }
