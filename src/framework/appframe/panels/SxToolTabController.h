#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/host/SxToolCallback.h"

class LayerManager;
class SxTool;

/** The tool strip: a button for each tool of the frame and of the one selected layer, and beside them the options of
   the current tool. The buttons are the tools themselves, which the strip does not own. */
class SxToolTabController : public SxComponent, public SxToolCallback
{
public:
    explicit SxToolTabController (LayerManager*);
    ~SxToolTabController() override;

    /** Nothing here; told when an exclusive panel takes the window over and gives it back. */
    virtual void setToolTabShown (bool) {}

    /** Lists the tools anew and activates the one that is current then. */
    virtual void rebuildToolTabs (bool showLayerTools, bool showOptions);

    void toolActivated (Component* tool, bool on) override;
    void enablementChanged() override;

private:
    void removeTools();
    void showOptionsOf (SxTool*);

    std::unique_ptr<SxComponent> blockingComponent; // lies over the strip while it is disabled
    std::unique_ptr<SxComponent> optionsArea;
    std::unique_ptr<Component> divider;
    LayerManager* const layerManager;
    SxTool* currentTool = nullptr; // compared before it is used
};
