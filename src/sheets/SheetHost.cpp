#include "sheets/SheetHost.h"

#include "widgets/AppHost.h"

SheetHost* SheetHost::getInstance() { return dynamic_cast<SheetHost*> (AppHost::getInstance()); }
