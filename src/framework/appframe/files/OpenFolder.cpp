#include "framework/appframe/files/OpenFolder.h"

#include "framework/widgets/host/AppHost.h"

static PropertiesFile* getSettings()
{
    auto* host = AppHost::getInstance();
    return host != nullptr ? host->getUserSettings() : nullptr;
}

void rememberOpenFolder (const File& opened)
{
    if (auto* settings = getSettings(); settings != nullptr && opened.existsAsFile())
        settings->setValue ("LastDirectoryForOpen", opened.getParentDirectory().getFullPathName());
}

File getOpenFolder (File::SpecialLocationType fallback)
{
    String path;

    if (auto* settings = getSettings())
        path = settings->getValue ("LastDirectoryForOpen", settings->getValue ("LastDirectoryForSave"));

    return File::isAbsolutePath (path) && File (path).isDirectory() ? File (path) : File::getSpecialLocation (fallback);
}
