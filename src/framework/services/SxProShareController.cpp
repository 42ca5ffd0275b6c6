#include "framework/services/SxProShareController.h"

#include "framework/services/SxProShareDialogCallback.h"
#include "framework/core/Resources.h"
#include "framework/core/SharedHelpers.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
constexpr int rowHeight = 32, rowGap = 8, rowMargin = 20;
constexpr size_t numRecommendedApps = 3;

void addLabel (Component& parent, const String& text, float fontHeight, juce::Rectangle<int> bounds)
{
    auto* label = new Label ("SxShareDialogButtonLabel", text);
    label->setFont (Font (fontHeight));
    label->setColour (Label::textColourId, Colour (Palette::text));
    label->setJustificationType (Justification::left);
    label->setInterceptsMouseClicks (false, false);
    label->setBounds (bounds);
    parent.addAndMakeVisible (label);
}
}

SxProShareController::SxProShareController (SxProShareDialogCallback* c)
    : callback (c)
{
}

SxProShareController::~SxProShareController() { SxProShareController::clearDialog(); }

void SxProShareController::beginDialog()
{
    nextY = rowGap;
    scroller = std::make_unique<SxScroller> ("SxProShareControllerScroller");
    scroller->setComponentID ("scrollerComponent");
    scroller->setScrollBarsShown (true, false);
    scroller->setScrollBarThickness (10);
    scroller->dragScrollsHorizontally = false;
    addAndMakeVisible (*scroller);
    scroller->setBounds (getLocalBounds());

    listPanel = new SxColorComponent();
    listPanel->setColour ({ 0, 0, 0, 0 });
    listPanel->setSize (getWidth(), nextY + 5);
    scroller->setViewedComponent (listPanel, true);
    listPanel->addMouseListener (scroller.get(), true);

    setWantsKeyboardFocus (true);
}

void SxProShareController::clearDialog()
{
    scroller = nullptr;
    listPanel = nullptr;
    shareTargets.clear();
    chosenRecommendedApps.clear();
}

int SxProShareController::getContentHeight() const { return listPanel != nullptr ? listPanel->getHeight() : 0; }

void SxProShareController::addDivider (int x, int y, int width)
{
    auto* line = new SxImageComponent();
    const auto picture = getInterfaceImage ("breaker-bar_share");
    line->setImage (picture, RectanglePlacement::stretchToFit);
    line->setInterceptsMouseClicks (false, false);
    line->setBounds (x, y, width, jmax (1, picture.getHeight() / 2));
    listPanel->addAndMakeVisible (line);
}

void SxProShareController::addSectionTitle (const String& text)
{
    if (nextY != rowGap)
        nextY += 15;

    addLabel (*listPanel, text, 18.0f, { rowMargin - 15, nextY - 10, 260, 20 });
    nextY += 10;
    addDivider (10, nextY, listPanel->getWidth() - 20);
    listPanel->setSize (scroller->getWidth(), nextY + 10);
    nextY += 5;
}

void SxProShareController::addShareTarget (const String& title, const Image& icon, int targetId)
{
    shareTargets.push_back ({ title, icon.isValid() ? icon : getInterfaceImage ("share_unknown_app_icon"), targetId });

    auto* row = new SxImageButton (String (targetId));
    const auto highlight = getInterfaceImage ("ShareTableButton_Down");
    row->setImages (false, true, false, highlight, 0.0f, {}, highlight, 0.9f, {}, highlight, 1.0f, {});
    row->setBounds (rowMargin, nextY, listPanel->getWidth() - 2 * rowMargin, rowHeight);
    row->addListener (this);
    listPanel->addAndMakeVisible (row);

    auto* picture = new SxImageComponent();
    picture->setImage (shareTargets.back().icon, RectanglePlacement::stretchToFit);
    picture->setInterceptsMouseClicks (false, false);
    picture->setBounds (5, 2, rowHeight - 4, rowHeight - 4);
    row->addAndMakeVisible (picture);
    addLabel (*row, title, 14.0f, { picture->getRight() + 3, 7, 190, 20 });

    addDivider (rowMargin + 3, nextY + rowHeight + 5, listPanel->getWidth() - rowMargin - 13);
    nextY += rowGap + rowHeight + 5;
    listPanel->setSize (scroller->getWidth(), nextY + 5);
}

void SxProShareController::addRecommendedApps()
{
    if (recommendedApps.empty())
        return;

    addSectionTitle ("Recommended Apps");
    chosenRecommendedApps.clear();

    for (auto left = recommendedApps; ! left.empty() && chosenRecommendedApps.size() < numRecommendedApps;)
    {
        const auto drawn = recommendedApps.size() > numRecommendedApps ? (int) (randomUnitFloat() * left.size()) : 0;
        const auto app = left.begin() + jmin (drawn, (int) left.size() - 1);
        addShareTarget (app->productName, app->icon, firstRecommendedAppId + (int) chosenRecommendedApps.size());
        chosenRecommendedApps.push_back (*app);
        left.erase (app);
    }
}

void SxProShareController::startLoadingRecommendedApps (const String& listAddress, const String& bundleIdentifier)
{
    loader = nullptr;
    cancelPendingUpdate();
    loader = std::make_unique<NewestRequestWorker<String, Apps>> (
        "Recommended apps",
        [bundleIdentifier] (const String& address, const CancelCallback& cancelled)
        { return loadRecommendedApps (address, bundleIdentifier, cancelled); },
        [this] { triggerAsyncUpdate(); });
    loader->post (listAddress);
}

void SxProShareController::handleAsyncUpdate()
{
    if (const auto ended = std::move (loader))
        if (const auto apps = ended->takeResult())
            recommendedApps = std::move (*apps);
}

void SxProShareController::buttonClicked (Button* button)
{
    if (callback == nullptr)
        return;

    if (button->getName() == "closeImage")
        callback->closeShareDialog();
    else
        callback->shareToApp (button->getName().getIntValue());
}

bool SxProShareController::keyPressed (const KeyPress& key)
{
    if (key != KeyPress (KeyPress::escapeKey) || callback == nullptr)
        return false;

    callback->closeShareDialog();
    return true;
}

void SxProShareController::parentHierarchyChanged()
{
    if (isShowing() && getAlpha() > 0)
        grabKeyboardFocus();
}

void SxProShareController::resized()
{
    if (scroller != nullptr)
        scroller->setBounds (getLocalBounds());
}
