#pragma once

#include "dormant/effects/records/SxCreaseData.h"
#include "dormant/extras/tools/SegmentEditingTool.h"
#include "dormant/extras/tools/ToolCallOut.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class SxComponent;

/** The owner of a crease tool and of its two lists, which have to stay where they are. */
class SxCreaseToolCallback
{
public:
    virtual ~SxCreaseToolCallback() = default;

    virtual std::vector<SxSegment>* getSegments() = 0;

    /** One record for each line. */
    virtual std::vector<SxCreaseData>* getCreaseData() = 0;

    /** For a new line. */
    virtual SxCreaseData createCreaseData() { return {}; }

    virtual void creaseChanged (int selectedIndex) = 0;
    virtual void segmentSelected (int index) = 0;
};

/** Draws, moves, clones and deletes the creases of a paper, and shows the settings of one in a call-out or in a panel
    of its owner. */
class SxCreaseTool : public SegmentEditingTool, public SxControlChangedCallback, public Slider::Listener
{
public:
    SxCreaseTool (const String& name, const Image& normal, const Image& over, const Image& down, SxCreaseToolCallback*);
    ~SxCreaseTool() override;

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;

    void selectSegment (int index) override;
    virtual void notifyCreaseChanged();
    virtual void addSegment (const SxPoint& from, const SxPoint& to);

    /** Tells nobody and leaves the selection as it is. */
    virtual void removeSegment (int index);

    virtual void showSegmentEditor (int index);
    virtual void refreshEditorControls();

    /** The controls point into the list of records: whoever adds or removes one calls this afterwards. */
    virtual void buildSegmentEditor (int index);

    /** Not owned. */
    virtual void setEditorContent (SxLayoutComponent*);

    void controlChanged (Component*) override;
    void sliderValueChanged (Slider*) override { notifyCreaseChanged(); }

    SxCreaseToolCallback* const creaseCallback;
    std::vector<SxSegment>* const segments;
    std::vector<SxCreaseData>* const creases;

    bool showEditButton = true;
    bool buttonsHidden = false;
    bool showDuringHighResRender = true;

private:
    std::vector<SxSegment>& getLines() override { return *segments; }
    void appendLine (const SxSegment&) override;
    void reportEdit() override { notifyCreaseChanged(); }
    std::vector<LineButton> getButtons() const override;
    void buttonReleased (Hit) override;
    bool holdsWholeLine (const SxPoint&) const override;

    void append (const SxSegment&, const SxCreaseData&);
    void cloneSelected();
    void addRoomyControls (SxCreaseData&);
    void addCompactControls (SxCreaseData&);
    SxComponent* makeChoice (const String& name, const String& caption, int* index, const StringArray& choices);

    ToolCallOut calloutBox;
    SafePointer<SxLayoutComponent> calloutContent; // the call-out's while that is open, else the owner's
    SafePointer<SxLayoutComponent> ownersContent;
    std::vector<SafePointer<SxComponent>> calloutControls;
};
