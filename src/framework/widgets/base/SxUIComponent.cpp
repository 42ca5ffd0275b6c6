#include "framework/widgets/base/SxUIComponent.h"

SxUIComponent::SxUIComponent (const String& name)
    : SxComponent (name)
{
}

SxUIComponent::~SxUIComponent() { deleteAllChildren(); }

void SxUIComponent::updateComponent()
{
    const auto children = getChildren();

    for (auto* child : children)
        if (auto* updatable = dynamic_cast<SxUpdateComponent*> (child))
            updatable->updateComponent();
}
