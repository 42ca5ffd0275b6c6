#include "framework/widgets/panels/SxInputCloseComponent.h"

#include "framework/widgets/host/AppHost.h"

SxInputCloseComponent::SxInputCloseComponent (const String& name)
    : SxComponent (name)
{
    if (auto* host = AppHost::getInstance())
        host->beginModalPanel (this);
}

void SxInputCloseComponent::mouseUpAttemptWhenModal()
{
    SafePointer<SxInputCloseComponent> self (this);

    if (auto* host = AppHost::getInstance())
        host->endModalPanel (this);

    SxComponent::mouseUpAttemptWhenModal();
    delete self.getComponent();
}
