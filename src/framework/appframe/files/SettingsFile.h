#pragma once

#include "framework/core/toolkit.h"

/** The settings of a product, which save themselves. A file that does not parse is moved aside. */
std::unique_ptr<PropertiesFile> openSettingsFile (const String& productName);

/** The same values for looking only. */
PropertySet readSettingsFile (const String& productName);

/** The LaunchKind of this start: what the setting "pluginHosts", entries "name=kind" separated by ";", says about the
    parent process. */
int findLaunchKind (const PropertySet& settings);
