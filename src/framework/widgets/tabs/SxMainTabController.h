#pragma once

#include "framework/widgets/base/SxComponent.h"

class SxMainTabComponent;
class SxTabSegmentController;

/** Shows one settings page of a layer at a time, in step with a row of tab buttons. The pages belong to the layer.

    To show another layer: removeAllTabs, set pageChosen, addTab for each page, buildTabRow, selectTab. */
class SxMainTabController : public SxComponent, public MultiTimer
{
public:
    SxMainTabController();
    ~SxMainTabController() override;

    virtual void removeAllTabs();
    virtual void addTab (SxMainTabComponent*);

    /** Also selects the first page. */
    virtual void buildTabRow();

    /** With store the layer is told to remember the page. */
    virtual void selectTab (int index, bool store);
    virtual void selectTabByPage (SxMainTabComponent*);

    void timerCallback (int) override {}

    SxTabSegmentController* tabRow = nullptr; /**< not owned */

    /** Lets the layer remember its page. */
    std::function<void (int)> pageChosen;

private:
    SxMainTabComponent* getPage (int index) const;

    std::vector<Component::SafePointer<SxMainTabComponent>> pages;
    int currentIndex = -1;
};
