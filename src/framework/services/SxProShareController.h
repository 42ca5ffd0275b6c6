#pragma once

#include "framework/core/NewestRequestWorker.h"
#include "framework/services/SxTamsoProRecommendedApp.h"
#include "framework/widgets/base/SxComponent.h"

class SxColorComponent;
class SxProShareDialogCallback;
class SxScroller;

/** One row of the share list. */
struct ProShareObject
{
    String title;
    Image icon;
    int targetId = 0;
};

/** The scrolling list in the save call-out: section titles, and below each the rows that a click chooses by their
   number. Filled anew for each showing: clearDialog, beginDialog, then titles and rows. */
class SxProShareController : public SxComponent, public Button::Listener, public AsyncUpdater
{
public:
    static constexpr int firstRecommendedAppId = 15050;

    explicit SxProShareController (SxProShareDialogCallback*);
    ~SxProShareController() override;

    virtual void beginDialog();
    virtual void clearDialog();
    virtual void addSectionTitle (const String&);

    /** A null icon gives the picture for an unknown program. */
    virtual void addShareTarget (const String& title, const Image& icon, int targetId);

    /** A section with up to three of the apps that were loaded, drawn at random; nothing when there are none. */
    virtual void addRecommendedApps();

    /** Fetches them in the background; see loadRecommendedApps. */
    void startLoadingRecommendedApps (const String& listAddress, const String& bundleIdentifier);
    bool isLoadingRecommendedApps() const { return loader != nullptr; }

    const std::vector<ProShareObject>& getShareTargets() const { return shareTargets; }
    bool hasEntries() const { return scroller != nullptr; }
    int getContentHeight() const;

    void buttonClicked (Button*) override;
    bool keyPressed (const KeyPress&) override;
    void parentHierarchyChanged() override;
    void resized() override;
    void handleAsyncUpdate() override;

private:
    SxProShareDialogCallback* const callback;
    std::unique_ptr<SxScroller> scroller;
    SxColorComponent* listPanel = nullptr; // owned by the scroller
    int nextY = 0;
    std::vector<ProShareObject> shareTargets;

    using Apps = std::vector<SxTamsoProRecommendedApp>;
    Apps recommendedApps, chosenRecommendedApps;
    std::unique_ptr<NewestRequestWorker<String, Apps>> loader;
};
