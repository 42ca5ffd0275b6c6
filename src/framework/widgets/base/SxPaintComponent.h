#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxPaintComponentCallback.h"

/** A component that its painter draws. */
class SxPaintComponent : public SxComponent
{
public:
    SxPaintComponent (const String& name, SxPaintComponentCallback* painter);

    void paint (Graphics&) override;

    SxPaintComponentCallback* painter; /**< not owned */
};
