#include "dormant/extras/tools/SxCreaseTool.h"

#include "dormant/controls/sliders/SxLabelThreeSliders.h"
#include "dormant/extras/tools/CanvasAreas.h"
#include "dormant/extras/tools/HandleButtons.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/SxLabelSlider.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/panels/SxLayoutComponent.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"

static const char* const calloutName = "SegmentEditCalloutBox";

SxCreaseTool::SxCreaseTool (const String& name, const Image& normal, const Image& over, const Image& down,
                            SxCreaseToolCallback* callback)
    : SegmentEditingTool (name, normal, over, down)
    , creaseCallback (callback)
    , segments (callback->getSegments())
    , creases (callback->getCreaseData())
{
    selectedIndex = -1;
}

SxCreaseTool::~SxCreaseTool()
{
    if (ownersContent != nullptr)
        ownersContent->resetContent (0, 0); // its controls report to this tool
}

void SxCreaseTool::setActive (bool on)
{
    SegmentEditingTool::setActive (on);

    if (on)
    {
        overlayHidden = false;
        selectSegment (segments->empty() ? -1 : 0);
    }
}

void SxCreaseTool::paintOverlay (Graphics& g, const SxRect&)
{
    if (! overlayHidden && (showDuringHighResRender || ! isRenderingHighResolution()))
        paintLines (g);
}

// The lists

void SxCreaseTool::selectSegment (int index)
{
    selectedIndex = index;
    buildSegmentEditor (index);
    creaseCallback->segmentSelected (index);
}

void SxCreaseTool::notifyCreaseChanged() { creaseCallback->creaseChanged (selectedIndex); }

void SxCreaseTool::append (const SxSegment& line, const SxCreaseData& crease)
{
    segments->push_back (line);
    creases->push_back (crease);
    buildSegmentEditor (getLastIndex());
}

void SxCreaseTool::appendLine (const SxSegment& line) { append (line, creaseCallback->createCreaseData()); }

void SxCreaseTool::addSegment (const SxPoint& from, const SxPoint& to)
{
    appendLine (lineBetween (from, to));
    selectSegment (getLastIndex());
}

void SxCreaseTool::removeSegment (int index)
{
    if (isPositiveAndBelow (index, segments->size()))
        segments->erase (segments->begin() + index);

    if (isPositiveAndBelow (index, creases->size()))
        creases->erase (creases->begin() + index);

    buildSegmentEditor (selectedIndex);
    repaintCanvas();
}

void SxCreaseTool::cloneSelected()
{
    constexpr SxPoint offset { 50, 50 };
    const SxSegment& line = *getSelectedLine();
    const bool hasRecord = isPositiveAndBelow (selectedIndex, creases->size());

    append (lineBetween (sumOf (line.mPt1, offset), sumOf (line.mPt2, offset)),
            hasRecord ? (*creases)[(size_t) selectedIndex] : creaseCallback->createCreaseData());
}

// The buttons

std::vector<SxCreaseTool::LineButton> SxCreaseTool::getButtons() const
{
    if (buttonsHidden)
        return {};

    std::vector<LineButton> buttons { { Hit::cloneButton, HandleButtons::right, "butn_clone" } };

    if (showEditButton)
        buttons.push_back ({ Hit::editButton, HandleButtons::left, "butn_edit" });

    buttons.push_back (
        { Hit::deleteButton, showEditButton ? HandleButtons::above : HandleButtons::left, "butn_close" });
    return buttons;
}

bool SxCreaseTool::holdsWholeLine (const SxPoint& point) const
{
    return buttonsHidden ? workSegment.distanceToPoint (point) < getGrabDistance()
                         : SegmentEditingTool::holdsWholeLine (point);
}

void SxCreaseTool::buttonReleased (Hit button)
{
    if (button == Hit::editButton)
        return showSegmentEditor (selectedIndex);

    if (button == Hit::cloneButton)
        cloneSelected();
    else
        removeSegment (selectedIndex);

    selectSegment (getLastIndex());
    notifyCreaseChanged();
}

// The editor

void SxCreaseTool::setEditorContent (SxLayoutComponent* content) { calloutContent = ownersContent = content; }

void SxCreaseTool::showSegmentEditor (int index)
{
    if (documentView == nullptr || ! isPositiveAndBelow (index, segments->size()))
        return;

    const SxSegment& line = (*segments)[(size_t) index];
    const SxPoint middle = documentView->imageToView (pointMidpoint (line.mPt1, line.mPt2));

    calloutContent = calloutBox.createContent (220);
    buildSegmentEditor (index);
    calloutBox.show (calloutName, this, *documentView, { middle.x - 1, middle.y }, 20, 20);
}

void SxCreaseTool::controlChanged (Component* control)
{
    if (control->getName() != calloutName)
        return notifyCreaseChanged();

    calloutBox.close();
    calloutControls.clear();
    calloutContent = ownersContent;
    buildSegmentEditor (selectedIndex);
}

void SxCreaseTool::refreshEditorControls()
{
    for (auto& control : calloutControls)
        if (control != nullptr)
            control->updateComponent();
}

/** Without a caption it is half as wide, and lower. */
SxComponent* SxCreaseTool::makeChoice (const String& name, const String& caption, int* index,
                                       const StringArray& choices)
{
    const bool compact = caption.isEmpty();
    const int width = calloutContent->scroller->getWidth() - 10;
    auto* row = new SxLabelSegmentController (name, caption, index, compact, false);
    row->changeListener = this;
    row->setPositioner (nullptr);
    row->setSize (compact ? width / 2 : width, compact ? 33 : 50);

    for (auto& choice : choices)
        row->addSegments (choice, 1);

    row->rebuildSegments();
    return calloutControls.emplace_back (row);
}

void SxCreaseTool::addRoomyControls (SxCreaseData& crease)
{
    const auto addSlider = [this] (const String& name, const String& caption, float* value)
    {
        auto* row = new SxLabelSlider (name, nullptr, caption, false);
        row->setModelValue (value);
        row->addSliderListener (this);
        row->slider->setTooltip ("Change the opacity of the Vignette.");
        calloutContent->addSxComponent (calloutControls.emplace_back (row), false);
    };

    calloutContent->addControl (
        makeChoice ("bulbStyleSegment", "Crease Style", &crease.mCreaseType, { "Crease", "Fold" }), false);
    calloutContent->addControl (makeChoice ("foldDirection", "Direction", &crease.mWayup, { "Down", "Up" }), false);
    addSlider ("depthSlider", "Depth", &crease.mDepth);
    addSlider ("crinkleSlider", "Crinkle", &crease.mUneven);
    addSlider ("widthSlider", "Width", &crease.mWidth);
}

void SxCreaseTool::addCompactControls (SxCreaseData& crease)
{
    auto* style = makeChoice ("bulbStyleSegment", {}, &crease.mCreaseType, { "Crease", "Fold" });
    calloutContent->addControlPair (style, makeChoice ("foldDirection", {}, &crease.mWayup, { "Down", "Up" }), false);

    auto* sliders =
        new SxLabelThreeSliders ("outlineSmoothingStrengthAndWidthSlider", nullptr, "Depth", "Crinkle", "Width");
    sliders->setModelValue (&crease.mDepth);
    sliders->setSecondModelValue (&crease.mUneven);
    sliders->setThirdModelValue (&crease.mWidth);
    sliders->addSliderListener (this);
    calloutContent->addSxComponent (calloutControls.emplace_back (sliders), false);
}

void SxCreaseTool::buildSegmentEditor (int index)
{
    if (calloutContent == nullptr)
        return;

    const bool compact = calloutContent->getHeight() < 150;
    calloutControls.clear();
    calloutContent->resetContent (compact ? 0 : -5, compact ? 15 : 0);

    if (compact)
        setRelativeBounds (*calloutContent->scroller, "10, 4, left + parent.width - 20, top + parent.height");

    if (! isPositiveAndBelow (index, creases->size()))
        return;

    if (compact)
        addCompactControls ((*creases)[(size_t) index]);
    else
        addRoomyControls ((*creases)[(size_t) index]);

    calloutContent->layoutControls();
    refreshEditorControls();
}
