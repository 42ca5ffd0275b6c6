#include "studio/sheets/SheetHost.h"

#include "framework/appframe/threads/KelvaneActivity.h"
#include "framework/widgets/host/AppHost.h"

SheetHost* SheetHost::getInstance() { return dynamic_cast<SheetHost*> (AppHost::getInstance()); }

void SheetHost::runBehindSpinner (const String& title, std::function<void()> job)
{
    auto* host = AppHost::getInstance();

    if (auto* component = host != nullptr ? host->getMainComponent() : nullptr)
        KelvaneActivity::run (title, std::move (job), *component);
    else
        job();
}

Point<double> getPageSizeMM()
{
    if (auto* host = SheetHost::getInstance())
        if (host->getPageWidthMM() > 0 && host->getPageHeightMM() > 0)
            return { host->getPageWidthMM(), host->getPageHeightMM() };

    return { 297.0, 210.0 };
}
