#include "framework/services/SxProShareController.h"

#include "framework/services/ShareListParts.h"
#include "framework/services/SxProShareDialogCallback.h"
#include "framework/core/Resources.h"
#include "framework/core/SharedHelpers.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/panels/SxScroller.h"

namespace
{
constexpr int rowHeight = 32, rowGap = 8, rowMargin = 20;
constexpr size_t numRecommendedApps = 3;
}

SxProShareController::SxProShareController (SxProShareDialogCallback* c)
    : callback (c)
{
}

SxProShareController::~SxProShareController() { SxProShareController::clearDialog(); }

void SxProShareController::beginDialog()
{
    nextY = rowGap;
    scroller = makeShareScroller ("SxProShareControllerScroller");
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

void SxProShareController::addSectionTitle (const String& text)
{
    if (nextY != rowGap)
        nextY += 15;

    addShareLabel (*listPanel, text, 18.0f, { rowMargin - 15, nextY - 10, 260, 20 });
    nextY += 10;
    addShareDivider (*listPanel, 10, nextY, listPanel->getWidth() - 20);
    listPanel->setSize (scroller->getWidth(), nextY + 10);
    nextY += 5;
}

void SxProShareController::addShareTarget (const String& title, const Image& icon, int targetId)
{
    shareTargets.push_back ({ title, icon.isValid() ? icon : getInterfaceImage ("share_unknown_app_icon"), targetId });

    addShareRow (*listPanel, { rowMargin, nextY, listPanel->getWidth() - 2 * rowMargin, rowHeight }, title,
                 shareTargets.back().icon, targetId, *this);
    addShareDivider (*listPanel, rowMargin + 3, nextY + rowHeight + 5, listPanel->getWidth() - rowMargin - 13);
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
