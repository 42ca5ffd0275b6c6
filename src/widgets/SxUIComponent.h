#pragma once

#include "widgets/SxComponent.h"
#include "widgets/SxUIComponentCallback.h"

/** A panel of controls. updateComponent passes on to the children. */
class SxUIComponent : public SxComponent
{
public:
    explicit SxUIComponent (const String& name = {});
    ~SxUIComponent() override;

    void updateComponent() override;

    SxUIComponentCallback* uiCallback = nullptr; /**< not owned */
};
