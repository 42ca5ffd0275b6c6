#pragma once

#include "framework/widgets/base/SxComponent.h"

class SxImageComponent;

/** A row of page dots, one of them lit. */
class SxCircleTabsComponent : public SxComponent
{
public:
    explicit SxCircleTabsComponent (int count);
    ~SxCircleTabsComponent() override;

    virtual void selectCircle (int index);
    /** Needs a width; without one it builds nothing. */
    virtual void buildCircles();
    virtual void setCount (int count);

private:
    int count;
    SxComponent* holder = nullptr;       // child
    std::vector<SxImageComponent*> dots; /**< children of the holder */
};
