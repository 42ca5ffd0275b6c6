#pragma once

#include "widgets/SxComponent.h"
#include "widgets/SxPaintComponentCallback.h"

/** A component that its painter draws. */
class SxPaintComponent : public SxComponent
{
public:
    SxPaintComponent (const String& name, SxPaintComponentCallback* painter);

    void paint (Graphics&) override;

    SxPaintComponentCallback* painter; /**< not owned */
};
