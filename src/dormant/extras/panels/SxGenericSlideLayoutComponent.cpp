#include "dormant/extras/panels/SxGenericSlideLayoutComponent.h"

#include "dormant/controls/RowParts.h"
#include "framework/core/Resources.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/animation/EaseValue.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/panels/LeaveAtEscape.h"
#include "framework/widgets/panels/SxLayoutController.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/HorizontalTileComponent.h"

namespace
{
constexpr int panelWidth = 256, overhang = 50; // the panel overshoots as it slides in, and shows more of itself
constexpr int slideMs = 300, reportMs = 350;

constexpr auto closedName = "ImageButtonClosed", openedName = "ImageButtonOpened", cancelName = "ImageListCancel";
constexpr auto autoCloseSetting = "shouldCloseImageList";
constexpr auto wholeParent = "0, 0, left + parent.width, top + parent.height";
constexpr auto parkedBounds = "parent.width + 1, 0, left + parent.width + 50, top+parent.height";

enum TimerId
{
    pinTimer = 100,
    parkTimer,
    reportTimer,
    endModalTimer
};

/** Between the top bar and the preset bar. */
String columnFrom (const String& left)
{
    return left + ", 34, left + 256 + 50, top + presetControlComponent.top - top + 1";
}

bool closesAfterChoice()
{
    auto* settings = findUserSettings();
    return settings == nullptr || settings->getBoolValue (autoCloseSetting, true);
}

/** The part that slides. A click beside it and Escape close it. */
class SxGenericSlideLayoutComponentModalContainer : public SxComponent
{
public:
    explicit SxGenericSlideLayoutComponentModalContainer (SxGenericSlideLayoutComponent& ownerToClose)
        : SxComponent ("slideComponent")
        , owner (ownerToClose)
    {
    }

    void mouseUpAttemptWhenModal() override { owner.closePanel(); }
    bool keyPressed (const KeyPress& key) override { return leaveAtEscape (*this, key); }

private:
    SxGenericSlideLayoutComponent& owner;
};
} // namespace

SxGenericSlideLayoutComponent::SxGenericSlideLayoutComponent (const String& name, const String& captionToShow)
    : SxComponent (name)
    , layoutController (new SxLayoutController (5))
    , caption (captionToShow)
{
    addChildComponent (layoutController); // until the panel takes it
    setRelativeBounds (*layoutController, "10, 0, left + parent.width - 12, top + parent.height");
}

SxGenericSlideLayoutComponent::~SxGenericSlideLayoutComponent()
{
    endModalState();
    container.deleteAndZero();
}

void SxGenericSlideLayoutComponent::buildPanel()
{
    if (scroller != nullptr)
        return;

    setInterceptsMouseClicks (false, true);

    closedButton = addToRow (*this, new SxThreeImageButton (closedName, {}, false),
                             "8, 0, left + parent.width - 8, top + parent.height");
    closedButton->addListener (this);
    addCaption (*closedButton, "randomButtonButtonLabel", caption, wholeParent);

    container = new SxGenericSlideLayoutComponentModalContainer (*this);
    container->setSize (panelWidth + overhang, findMainComponent (*this)->getHeight());

    addFrame();
    addCloseControls();
    addContent();
}

void SxGenericSlideLayoutComponent::addFrame()
{
    addBand (*container, "ui_rpanel-top", "0, 0, left+parent.width + 50, top+27");
    addBand (*container, "ui_bpanel", "0, 27, left + parent.width + 50, top + parent.height - 27 - 27");
    addBand (*container, "ui_rpanel-bottom", "0, parent.height - 27, left + parent.width + 50, top+27");

    addPicture (*container, "topInsetImgComp", "ui_inset-rpanel-top", "3, 30, left+parent.width - 6, top+27");
    addPicture (*container, "centerInsetImgComp", "ui_inset-rpanel-center",
                "3, 27, left+parent.width - 6, parent.height - 27 - 71");
    addPicture (*container, "bottomInsetImgComp", "ui_inset-rpanel-bottom",
                "3, parent.height - 27 - 71, left+parent.width - 6, top+27");

    addTitle (*container, title, "0, 3, left + parent.width-45, top + 23");
}

void SxGenericSlideLayoutComponent::addCloseControls()
{
    const auto picture = getInterfaceImage ("butn_blu-dialog-r"), down = getInterfaceImage ("butn_blu-dialog-r-down");

    auto* close = addToRow (*container, new SxImageButton (cancelName),
                            "(parent.width / 2) - (92 / 2) - 25, parent.height - 31 - 30 + 1, left + 92, top + 31");
    close->setImages (false, true, true, picture, 1.0f, {}, picture, 1.0f, {}, down, 1.0f, {}, 0.5f);
    close->addListener (this);
    addCaption (*close, "cancelImageListLabel", "Close", wholeParent);

    autoCloseCheckbox =
        addToRow (*container, new SxCheckbox ("shouldCloseImageListCheckbox", "Check to Auto-Close", this),
                  "(parent.width / 2) - (160 / 2) + 4, parent.height - 31 + 7, left + 160, top + 14");
    autoCloseCheckbox->captionLabel->setColour (Label::textColourId, Colour (154, 155, 157));
    autoCloseCheckbox->setChecked (closesAfterChoice());
}

void SxGenericSlideLayoutComponent::addContent()
{
    scroller = addToRow (*container, new SxScroller ("ImageListScroller"),
                         "0, 35, left + parent.width - 50, parent.height - 71");
    scroller->setComponentID ("scrollerComponent");
    scroller->setScrollBarsShown (true, false);
    scroller->setScrollBarThickness (10);
    scroller->dragScrollsHorizontally = false;
    scroller->addMouseListener (this, true);

    insideComponent = new SxComponent ("insideComponent");
    insideComponent->setSize (scroller->getWidth() - 10, scroller->getHeight());
    insideComponent->addAndMakeVisible (layoutController);
    insideComponent->addMouseListener (scroller, true);
    layoutController->layoutPanels();
    scroller->setViewedComponent (insideComponent, true);

    if (fillInside)
        setRelativeBounds (*insideComponent, wholeParent);
    else
        insideComponent->setSize (insideComponent->getWidth(), layoutController->contentHeight);
}

void SxGenericSlideLayoutComponent::openPanel()
{
    if (closedButton != nullptr)
        buttonClicked (closedButton);
}

void SxGenericSlideLayoutComponent::buttonClicked (Button* button)
{
    if (container == nullptr)
        return;

    if (const auto name = button->getName(); name == closedName)
        slideIn();
    else if (name == openedName || name == cancelName)
        closePanel();
    else
        itemChosen();
}

void SxGenericSlideLayoutComponent::slideBy (int distance, int easingType)
{
    container->setPositioner (nullptr);
    animator.animateComponent (container, container->getBounds().translated (distance, 0), 1.0f, slideMs, false, 0.5,
                               0.5, easingType);
}

void SxGenericSlideLayoutComponent::slideIn()
{
    if (animator.isAnimating (container))
        return;

    findMainComponent (*this)->addAndMakeVisible (container);
    setRelativeBounds (*container, columnFrom ("parent.width + 1"));
    slideBy (-panelWidth - 1, easeEnter);
    scroller->setViewPosition (savedScrollPosition);

    startTimer (pinTimer, slideMs);
    stopTimer (parkTimer);
    stopTimer (endModalTimer);
    closedButton->setName (openedName);

    if (auto* host = AppHost::getInstance())
        host->beginModalPanel (container);

    autoCloseCheckbox->setChecked (closesAfterChoice());
    open = true;
}

void SxGenericSlideLayoutComponent::closePanel()
{
    if (! open || container == nullptr || animator.isAnimating (container))
        return;

    savedScrollPosition = scroller->getViewPosition();
    slideBy (panelWidth, easeLeave);

    startTimer (parkTimer, slideMs);
    startTimer (endModalTimer, slideMs);
    stopTimer (pinTimer);
    closedButton->setName (closedName);
    open = false;
}

void SxGenericSlideLayoutComponent::itemChosen()
{
    if (! closesAfterChoice())
        return triggerAsyncUpdate();

    closePanel();
    startTimer (reportTimer, reportMs);
}

void SxGenericSlideLayoutComponent::controlChanged (Component*)
{
    if (auto* settings = findUserSettings(); settings != nullptr && container != nullptr)
    {
        settings->setValue (autoCloseSetting, autoCloseCheckbox->isChecked());
        settings->saveIfNeeded();
    }
}

void SxGenericSlideLayoutComponent::endModalState()
{
    if (auto* host = AppHost::getInstance(); host != nullptr && container != nullptr)
        host->endModalPanel (container);
}

void SxGenericSlideLayoutComponent::timerCallback (int timerId)
{
    stopTimer (timerId);

    if (timerId == reportTimer)
        triggerAsyncUpdate();
    else if (timerId == endModalTimer)
        endModalState();
    else if (container != nullptr)
    {
        // A step of the animation that came later would move it from its place again.
        animator.cancelAnimation (container, false);
        setRelativeBounds (*container, timerId == pinTimer ? columnFrom ("parent.width - 256") : parkedBounds);
    }
}
