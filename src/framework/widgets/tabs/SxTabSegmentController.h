#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/widgets/base/SxComponent.h"

class SxMainTabController;
class SxTabSegmentButton;

/** The row of buttons that switches between the pages of a tab controller. */
class SxTabSegmentController : public SxComponent, public Button::Listener
{
public:
    SxTabSegmentController();
    ~SxTabSegmentController() override;

    /** The row is built by buildRow after the last button. */
    virtual void addTabButton (std::unique_ptr<SxTabSegmentButton>);

    /** With notify the owner shows the page, with store it also remembers the choice in the layer. */
    virtual void selectTab (int index, bool notify, bool store);

    virtual void removeAllTabButtons();
    virtual void buildRow();

    void paint (Graphics&) override;
    void buttonClicked (Button*) override;

    bool centred = true;
    int gap = 14;
    SxRgbaPixel highlightColour { 255, 52, 52, 52 }, backgroundColour { 0, 255, 255, 255 };
    SxMainTabController* owner = nullptr; /**< not owned */

private:
    std::vector<std::unique_ptr<SxTabSegmentButton>> buttons;
    std::unique_ptr<SxComponent> strip;
    SxTabSegmentButton* selectedButton = nullptr;
};
