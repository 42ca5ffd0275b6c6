#pragma once

#include "framework/widgets/base/SxComponent.h"

class SxLayoutComponent;

/** Shows one of several pages: the one whose index an int of the owner holds. An index outside the list shows none. */
class SxTabController : public SxComponent
{
public:
    SxTabController (int* model, const String& name);
    ~SxTabController() override;

    void updateComponent() override;

    /** Filled by the owner; the pages become children at full size. */
    std::vector<SxLayoutComponent*> pages;

private:
    int* const model;
};
