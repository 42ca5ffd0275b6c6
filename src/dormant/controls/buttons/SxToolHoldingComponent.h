#pragma once

#include "framework/widgets/base/SxComponent.h"

class SxTool;

/** The buttons of one or two tools on a plate below a caption. The tools are deleted with the row: an owner that keeps
    them takes them out of their parent first. */
class SxToolHoldingComponent : public SxComponent
{
public:
    /** The second tool may be null; without the first the row stays empty. */
    SxToolHoldingComponent (const String& name, const String& caption, SxTool* first, SxTool* second);
    ~SxToolHoldingComponent() override;

    std::vector<SxTool*> tools;
};
