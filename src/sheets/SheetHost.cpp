#include "sheets/SheetHost.h"

#include "widgets/AppHost.h"

SheetHost* SheetHost::getInstance() { return dynamic_cast<SheetHost*> (AppHost::getInstance()); }

Point<double> getPageSizeMM()
{
    if (auto* host = SheetHost::getInstance())
        if (host->getPageWidthMM() > 0 && host->getPageHeightMM() > 0)
            return { host->getPageWidthMM(), host->getPageHeightMM() };

    return { 297.0, 210.0 };
}
