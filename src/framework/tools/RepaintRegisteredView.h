#pragma once

#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

/** Draws the main document view anew, when there is one. */
inline void repaintRegisteredView()
{
    auto* host = AppHost::getInstance();

    if (auto* view = host != nullptr ? host->getDocumentHost() : nullptr)
        view->getViewComponent().repaint();
}
