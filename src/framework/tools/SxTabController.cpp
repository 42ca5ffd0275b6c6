#include "framework/tools/SxTabController.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

SxTabController::SxTabController (int* modelToShow, const String& name)
    : SxComponent (name)
    , model (modelToShow)
{
}

SxTabController::~SxTabController() { deleteAllChildren(); }

void SxTabController::updateComponent()
{
    for (int i = 0; i < (int) pages.size(); ++i)
    {
        auto& page = *pages[(size_t) i];

        if (page.getParentComponent() != this)
        {
            addChildComponent (page);
            setRelativeBounds (page, "0, 0, parent.width, parent.height");
        }

        page.setVisible (model != nullptr && i == *model);

        if (page.isVisible())
            page.updateComponent();
    }
}
