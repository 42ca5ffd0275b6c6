#pragma once

#include "appframe/ThreadedActivityWindow.h"

class GenericAppComponent;
class LayerManager;

/** Renders the document at full size behind the busy overlay. Whoever makes it has switched the layers to the original
    before; when it ends they are back at the preview, also after a failure. */
class RenderHiResActivityThread : public ThreadedActivityWindow
{
public:
    RenderHiResActivityThread (GenericAppComponent&, LayerManager&);
    ~RenderHiResActivityThread() override;

private:
    void run() override;

    GenericAppComponent& owner;
    LayerManager& layerManager;
};
