#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxUIComponentCallback.h"

/** A panel of controls. updateComponent passes on to the children. */
class SxUIComponent : public SxComponent
{
public:
    explicit SxUIComponent (const String& name = {});
    ~SxUIComponent() override;

    void updateComponent() override;

    SxUIComponentCallback* uiCallback = nullptr; /**< not owned */
};
