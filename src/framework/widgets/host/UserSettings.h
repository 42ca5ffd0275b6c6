#pragma once

#include "framework/widgets/host/AppHost.h"

/** Null without a main component. */
inline PropertiesFile* findUserSettings()
{
    auto* host = AppHost::getInstance();
    return host != nullptr ? host->getUserSettings() : nullptr;
}
