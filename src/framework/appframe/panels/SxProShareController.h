#pragma once

#include "framework/widgets/base/SxComponent.h"

class SxColorComponent;
class SxProShareDialogCallback;
class SxScroller;

/** The scrolling list in the save call-out: section titles, and below each the rows that a click chooses by their
   number. Filled anew for each showing: clearDialog, beginDialog, then titles and rows. */
class SxProShareController : public SxComponent, public Button::Listener
{
public:
    explicit SxProShareController (SxProShareDialogCallback*);
    ~SxProShareController() override;

    virtual void beginDialog();
    virtual void clearDialog();
    virtual void addSectionTitle (const String&);

    /** A null icon gives the picture for an unknown program. */
    virtual void addShareTarget (const String& title, const Image& icon, int targetId);

    bool hasEntries() const { return scroller != nullptr; }
    int getContentHeight() const;

    void buttonClicked (Button*) override;
    bool keyPressed (const KeyPress&) override;
    void parentHierarchyChanged() override;
    void resized() override;

private:
    void addDivider (int x, int y, int width);

    SxProShareDialogCallback* const callback;
    std::unique_ptr<SxScroller> scroller;
    SxColorComponent* listPanel = nullptr; // owned by the scroller
    int nextY = 0;
};
