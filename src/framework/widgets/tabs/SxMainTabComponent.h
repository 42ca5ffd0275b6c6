#pragma once

#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/host/SxToolCallback.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

class SxMainTabControllerCallback;
class SxSlider;
class SxTabSegmentButton;

/** One settings page of a layer: a column of controls with a button and a title for the tab row. The page belongs to
   its layer. */
class SxMainTabComponent : public SxLayoutComponent, public SxToolCallback, public SxControlChangedCallback
{
public:
    SxMainTabComponent (bool fullWidth, bool showScrollBar);
    ~SxMainTabComponent() override;

    /** Also the title of the page and of its button. */
    void setName (const String&) override;
    const String& getTitle() const { return title; }

    /** Before the page is shown; the title is empty afterwards. */
    virtual void setTabButtonImages (const Image& normal, const Image& pressed, const Image& selected);

    virtual void addPanel (Component*);
    virtual void addThreePanels (Component*, Component*, Component*, bool keepsBounds);
    virtual SxSlider* findSliderById (const String& componentID);

    /** A new button for the row that shows the page. */
    std::unique_ptr<SxTabSegmentButton> createTabButton() const;

    SxMainTabControllerCallback* tabCallback = nullptr; /**< not owned */

private:
    Image normalImage, pressedImage, selectedImage;
    String title;
};
