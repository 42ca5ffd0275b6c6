#include "framework/presets/HoverPreview.h"

#include "framework/presets/PanelParts.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/host/AppHost.h"

namespace
{
constexpr int longestPreviewMs = 10000;

/** Lies in the main component and owns its content. */
class PreviewBox : public SxCallOutBox
{
public:
    PreviewBox (const HoverPreview& opener, Component& item, Component& content, Component& parent)
        : SxCallOutBox (content, parent.getLocalArea (&item, item.getLocalBounds()), &parent, false)
        , owner (&opener)
    {
    }

    ~PreviewBox() override { deleteAllChildren(); }

    // The items under it stay within reach.
    bool hitTest (int, int) override { return false; }

    const HoverPreview* const owner;
};

Component::SafePointer<PreviewBox> hoverCallOut;

void closeCallOut()
{
    if (hoverCallOut != nullptr)
        hoverCallOut->mouseUpAttemptWhenModal();

    hoverCallOut.deleteAndZero();
}
}

HoverPreview::~HoverPreview()
{
    // While the program ends, the main component deletes the box.
    if (auto* host = AppHost::getInstance(); host == nullptr || ! host->isQuitRequested())
        close();
}

void HoverPreview::show (Component& item, std::unique_ptr<Component> content)
{
    closeCallOut();
    hoverCallOut = new PreviewBox (*this, item, *content.release(), *findMainComponent (item));
    startTimer (longestPreviewMs);
}

void HoverPreview::close()
{
    stopTimer();

    if (hoverCallOut != nullptr && hoverCallOut->owner == this)
        closeCallOut();
}
