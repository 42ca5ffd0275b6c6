#include "dormant/extras/share/SxShareController.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/services/MakerWeb.h"
#include "framework/services/ShareListParts.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/panels/SxScroller.h"

namespace
{
constexpr int rowHeight = 32, spacing = 8, margin = 20, bannerHeight = 5 * rowHeight;

String getOwnIdentifier()
{
    auto* app = GenericAppComponent::getInstance();
    return app != nullptr ? app->getBundleIdentifier() : String();
}
} // namespace

SxShareController::SxShareController (SxShareControllerCallback* owner)
    : callback (owner)
{
    setOpaque (true);
}

SxShareController::~SxShareController() = default;

void SxShareController::openPanel()
{
    closePanel();
    cursorY = spacing;

    scroller = makeShareScroller ("SxShareControllerScroller");
    scroller->addMouseListener (this, true);
    addAndMakeVisible (*scroller);
    setRelativeBounds (*scroller,
                       "0, " + String (apps.empty() ? 0 : bannerHeight + 10) + ", left + parent.width, parent.height");

    content = new SxColorComponent();
    content->setOpaque (true);
    content->setColour ({ 255, 0, 0, 0 });
    content->setSize (scroller->getWidth(), cursorY + 5);
    content->addMouseListener (scroller.get(), true);
    scroller->setViewedComponent (content, true);

    if (! apps.empty())
    {
        const int index = Random::getSystemRandom().nextInt ((int) apps.size());
        addBanner (apps[(size_t) index].icon, firstBannerId + index);
    }

    takeFocus();
}

void SxShareController::closePanel()
{
    scroller = nullptr;
    content = nullptr;
    entries.clear();
    deleteAllChildren(); // the banner
}

void SxShareController::addSectionHeader (const String& text)
{
    if (! isOpen())
        return;

    if (cursorY != spacing)
        cursorY += 15;

    addShareLabel (*content, text, 18.0f, { margin - 15, cursorY, 190, 20 });
    cursorY += 20;
    addShareDivider (*content, 10, cursorY, content->getWidth() - 20);
    content->setSize (scroller->getWidth(), cursorY + 10);
    cursorY += 5;
}

void SxShareController::addShareButton (const String& name, const Image& icon, int id)
{
    if (! isOpen())
        return;

    entries.push_back ({ name, icon.isValid() ? icon : ShareObject().icon, id });

    const int width = content->getWidth();
    addShareRow (*content, { margin, cursorY, width - 2 * margin, rowHeight }, name, entries.back().icon, id, *this);
    addShareDivider (*content, margin + 3, cursorY + rowHeight + 5, width - margin - 13);
    cursorY += spacing + rowHeight + 5;
    content->setSize (scroller->getWidth(), cursorY + 5);
}

void SxShareController::addBanner (const Image& image, int id)
{
    if (! isOpen())
        return;

    entries.push_back ({ {}, image, id });

    const Rectangle<int> area (content->getWidth(), bannerHeight);
    addShareHighlight (*this, area, id, *this);
    addSharePicture (*this, image, area);
}

void SxShareController::loadRecommendedApps()
{
    if (auto loaded = downloadRecommendedApps (getServiceSetting (addressKey), getOwnIdentifier()))
        apps = std::move (*loaded);
}

void SxShareController::startLoadingRecommendedApps()
{
    loader = nullptr;
    cancelPendingUpdate();

    loader = std::make_unique<decltype (loader)::element_type> (
        "Recommended apps",
        [own = getOwnIdentifier()] (const String& address, const CancelCallback& cancelled)
        { return downloadRecommendedApps (address, own, cancelled); },
        [this] { triggerAsyncUpdate(); });
    loader->post (getServiceSetting (addressKey));
}

void SxShareController::handleAsyncUpdate()
{
    if (const auto ended = std::move (loader))
        if (const auto loaded = ended->takeResult(); loaded != nullptr && loaded->has_value())
            apps = std::move (**loaded);
}

void SxShareController::takeFocus()
{
    setWantsKeyboardFocus (true);

    if (isShowing())
        grabKeyboardFocus();
}

void SxShareController::visibilityChanged()
{
    if (isShowing())
        takeFocus();
}

bool SxShareController::keyPressed (const KeyPress& key)
{
    const bool isEscape = key.getKeyCode() == KeyPress::escapeKey;

    if (isEscape && callback != nullptr)
        callback->shareDialogClosed();

    return isEscape;
}

void SxShareController::buttonClicked (Button* button)
{
    if (callback != nullptr && button->getName() == "closeImage")
        callback->shareDialogClosed();
    else if (callback != nullptr)
        callback->shareTargetChosen (button->getName().getIntValue());
}
