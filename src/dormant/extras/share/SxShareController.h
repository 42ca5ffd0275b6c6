#pragma once

#include "dormant/extras/share/SxShareControllerCallback.h"
#include "dormant/extras/share/SxTamsoRecommendedApp.h"
#include "framework/core/NewestRequestWorker.h"
#include "framework/core/Resources.h"
#include "framework/widgets/base/SxComponent.h"

class SxColorComponent;
class SxScroller;

/** What one button of the share panel stands for. */
struct ShareObject
{
    String name = "Blank";
    Image icon = getInterfaceImage ("share_unknown_app_icon");
    int id = 0;
};

/** A black sheet of share targets under section headers, below the banner of one of the maker's other programs. Give it
    its size, open it, then add headers and buttons; closing empties it for the next time. */
class SxShareController : public SxComponent, public Button::Listener, public AsyncUpdater
{
public:
    /** The banner of the recommended program at index i has this id plus i. */
    static constexpr int firstBannerId = 15050;

    /** The user setting with the address of the recommended programs; empty at first, and then nothing is loaded. */
    static constexpr auto addressKey = "recommendedAppsAddress";

    explicit SxShareController (SxShareControllerCallback*);
    ~SxShareController() override;

    virtual void openPanel();
    virtual void closePanel();
    bool isOpen() const { return scroller != nullptr; }

    // These do nothing while the panel is closed.
    virtual void addSectionHeader (const String& text);
    virtual void addShareButton (const String& name, const Image& icon, int id);
    virtual void addBanner (const Image&, int id);

    // For the next opening; the first one waits for the web. Without a usable reply the list stays as it is.
    virtual void loadRecommendedApps();
    void startLoadingRecommendedApps();
    bool isLoadingRecommendedApps() const { return loader != nullptr; }

    const std::vector<ShareObject>& getEntries() const { return entries; }
    const RecommendedApps& getRecommendedApps() const { return apps; }

    void paint (Graphics& g) override { g.fillAll (Colours::black); }
    void visibilityChanged() override;
    bool keyPressed (const KeyPress&) override;
    void buttonClicked (Button*) override;
    void handleAsyncUpdate() override;

private:
    void takeFocus();

    SxShareControllerCallback* const callback;
    std::vector<ShareObject> entries;
    std::unique_ptr<SxScroller> scroller;
    SxColorComponent* content = nullptr; // owned by the scroller
    int cursorY = 0;                     // the next free place in the content

    RecommendedApps apps;
    std::unique_ptr<NewestRequestWorker<String, std::optional<RecommendedApps>>> loader;
};
