#include "framework/widgets/tabs/SxMainTabController.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/tabs/SxMainTabComponent.h"
#include "framework/widgets/tabs/SxMainTabControllerCallback.h"
#include "framework/widgets/tabs/SxTabSegmentButton.h"
#include "framework/widgets/tabs/SxTabSegmentController.h"

namespace
{
void show (SxMainTabComponent* page, bool shown)
{
    if (page != nullptr)
    {
        page->setAlpha (shown ? 1.0f : 0.0f);
        page->setVisible (shown); // a transparent page would still take the mouse
    }
}
}

SxMainTabController::SxMainTabController() = default;

SxMainTabController::~SxMainTabController()
{
    removeAllChildren(); // the pages are not ours
}

SxMainTabComponent* SxMainTabController::getPage (int index) const
{
    return isPositiveAndBelow (index, (int) pages.size()) ? pages[(size_t) index].getComponent() : nullptr;
}

void SxMainTabController::removeAllTabs()
{
    removeAllChildren();
    pages.clear();
    currentIndex = -1;
    pageChosen = nullptr;

    if (tabRow != nullptr)
        tabRow->removeAllTabButtons();
}

void SxMainTabController::addTab (SxMainTabComponent* page)
{
    if (page == nullptr)
        return;

    pages.emplace_back (page);
    addChildComponent (page);
    page->setName (page->getTitle());
    setRelativeBounds (*page, "0, 0, parent.width, parent.height");
    show (page, false);

    if (tabRow != nullptr)
        tabRow->addTabButton (page->createTabButton());
}

void SxMainTabController::buildTabRow()
{
    if (tabRow != nullptr)
        tabRow->buildRow();
}

void SxMainTabController::selectTab (int index, bool store)
{
    auto* page = getPage (index);

    if (index == currentIndex || page == nullptr)
        return;

    if (tabRow != nullptr)
        tabRow->selectTab (index, false, false);

    show (getPage (currentIndex), false);
    show (page, true);
    currentIndex = index;

    if (store && pageChosen != nullptr)
        pageChosen (index);

    if (page->tabCallback != nullptr)
        page->tabCallback->tabSelected (page);
}

void SxMainTabController::selectTabByPage (SxMainTabComponent* page)
{
    for (int i = 0; i < (int) pages.size(); ++i)
        if (page != nullptr && getPage (i) == page)
            return selectTab (i, true);
}
