#include "studio/editor/shelf/ShapeShelf.h"

#include "framework/core/ProductFolder.h"
#include "framework/core/Resources.h"
#include "framework/widgets/looks/Palette.h"

namespace
{
constexpr int pollMs = 100, pollsPerScan = 20;
constexpr int edgeHeight = 14; // with the expand tab
constexpr int tabRowHeight = 30;
constexpr int smallestHeight = 156;
constexpr int itemCell = 112;

File getUserShapesFolder (const PropertiesFile* settings)
{
    return settings != nullptr ? settings->getFile().getSiblingFile ("User Shapes")
                               : getProductFolder().getChildFile ("User Shapes");
}
} // namespace

KelvaneDesignEditor::ShapeShelf::ShapeShelf (KelvaneDesignEditor& owner)
    : editor (owner)
    , expandTab ("designShelfExpand")
    , tabHost ("designShelfTabHost")
    , tabScroller ("designShelfTabScroller")
    , tabs (false)
    , leftArrow ("shelfTabLeft")
    , rightArrow ("shelfTabRight")
    , menuButton ("designShelfTabMenu")
    , deleteToggle ("designDeleteUserShapes")
    , status ("designUserShapeStatus")
    , loader (getUserShapesFolder (getSettings()))
{
    setName ("designShapeShelf");

    tabScroller.setViewedComponent (&tabHost, false);
    tabScroller.setScrollBarsShown (false, false);
    tabScroller.wheelScrollsHorizontally = true;
    tabScroller.callback = this;
    tabHost.addMouseListener (&tabScroller, true);
    addAndMakeVisible (tabScroller);

    expandTab.setShowsMore (true, "Show more shapes");
    expandTab.onClick = [this] { setExpanded (! expanded, true); };
    addAndMakeVisible (expandTab);

    setIcon (leftArrow, "tool_arrowL");
    setIcon (rightArrow, "tool_arrowR");
    leftArrow.onClick = [this] { scrollTabs (-1); };
    rightArrow.onClick = [this] { scrollTabs (1); };
    addChildComponent (leftArrow);
    addChildComponent (rightArrow);

    setIcon (menuButton, "ui_arrow_down_grey");
    menuButton.setTooltip ("Jump to a shape tab");
    menuButton.onClick = [this] { showTabMenu(); };
    addAndMakeVisible (menuButton);

    deleteToggle.setTooltip ("Show a delete button on every User Shape. Click a shape's X to move it to the Trash.");
    deleteToggle.onClick = [this] { setDeleteMode (! deleting); };
    setIcon (deleteToggle, "tool_delete-preset");
    addChildComponent (deleteToggle);

    stamps.setName ("designAssetList");
    userShapes.setName ("designUserShapeList");

    for (GenericImageList* list : std::initializer_list<GenericImageList*> { &stamps, &userShapes })
    {
        list->callback = this;
        list->showNumbers = false;
        list->selectedIndex = -1;
        addChildComponent (list);
    }

    status.setColour (Label::textColourId, Colours::white);
    status.setFont (Font (12.0f));
    status.setJustificationType (Justification::centredLeft);
    status.setInterceptsMouseClicks (false, false);
    addChildComponent (status);

    buildTabs();
    startTimer (pollMs);
}

KelvaneDesignEditor::ShapeShelf::~ShapeShelf()
{
    stopTimer();
    tabScroller.callback = nullptr;
}

/** The program's icons are light; here they lie on a light ground. */
void KelvaneDesignEditor::ShapeShelf::setIcon (SxImageButton& button, const char* picture, bool isOn)
{
    const auto image = getInterfaceImage (picture);
    const Colour normal (0xff4a4a4a), pressed (isOn ? 0xff1c8b9b : 0xff101010);
    button.setImages (false, true, true, image, 1.0f, normal, image, 0.7f, normal, image, 1.0f, pressed);
}

// Place and height

void KelvaneDesignEditor::ShapeShelf::setDock (Rectangle<int> smallBounds, int limit)
{
    dock = smallBounds;
    topLimit = limit;
    applyAnimatedHeight();
}

void KelvaneDesignEditor::ShapeShelf::reset()
{
    selectShape (stamps, -1);
    selectShape (userShapes, -1);
    setExpanded (false, false);
}

bool KelvaneDesignEditor::ShapeShelf::closeOneThing()
{
    if (! deleting && ! expanded)
        return false;

    if (deleting)
        setDeleteMode (false);
    else
        setExpanded (false, true);

    return true;
}

void KelvaneDesignEditor::ShapeShelf::setExpanded (bool on, bool animate)
{
    constexpr double growMs = 200, shrinkMs = 150;

    if (on == expanded && (animate || ! animation.isTimerRunning()))
        return;

    expanded = on;
    expandTab.setShowsMore (! on, on ? "Show fewer shapes" : "Show more shapes");

    if (on && ! laidOutExpanded)
    {
        laidOutExpanded = true;
        relayOut();
    }

    if (on)
        toFront (false);

    animationMs = on ? growMs : shrinkMs;
    animationStart = progress;
    animationStartTime = Time::getMillisecondCounterHiRes();

    if (animate)
        animation.startTimer (16);
    else
        finishExpansion();
}

void KelvaneDesignEditor::ShapeShelf::moveExpansion()
{
    const auto t = (float) jlimit (0.0, 1.0, (Time::getMillisecondCounterHiRes() - animationStartTime) / animationMs);
    const float eased = 1 - std::pow (1 - t, 3.0f);
    progress = animationStart + ((expanded ? 1.0f : 0.0f) - animationStart) * eased;

    if (t < 1)
        applyAnimatedHeight();
    else
        finishExpansion();
}

void KelvaneDesignEditor::ShapeShelf::finishExpansion()
{
    animation.stopTimer();
    progress = expanded ? 1.0f : 0.0f;
    applyAnimatedHeight();

    if (! expanded && laidOutExpanded)
    {
        laidOutExpanded = false;
        relayOut();
    }
}

/** The lower edge stays where it is. */
void KelvaneDesignEditor::ShapeShelf::applyAnimatedHeight()
{
    if (dock.isEmpty())
        return;

    const auto growth = (float) (getExpandedHeight() - dock.getHeight()) * progress;
    setBounds (dock.withTop (dock.getY() - roundToInt (growth)));
}

/** As high as up to four rows of shapes need, as far as there is room. */
int KelvaneDesignEditor::ShapeShelf::getExpandedHeight() const
{
    const int width = jmax (dock.isEmpty() ? getWidth() : dock.getWidth(), 180);
    const int tabsHeight = tabRowHeight * getTabRowCount (width);
    const int room = jmax (dock.getBottom() - topLimit, smallestHeight);
    const int columns = jmax ((width - 16) / itemCell, 1);
    const int cell = (width - 16) / columns;
    const int gap = (width - (cell - 12) * columns) / (columns + 1);
    const int step = cell + gap - 12;
    const int rows = jlimit (1, 4, (room - tabsHeight - 24) / step);
    return jlimit (smallestHeight, room, tabsHeight + 24 + step * rows);
}

// Layout

Rectangle<int> KelvaneDesignEditor::ShapeShelf::getTabRowArea() const
{
    return { 0, edgeHeight, getWidth(), tabRowHeight * (laidOutExpanded ? getTabRowCount (getWidth()) : 1) };
}

void KelvaneDesignEditor::ShapeShelf::resized()
{
    const int width = getWidth();
    expandTab.setBounds (width / 2 - 30, 0, 60, edgeHeight);
    deleteToggle.setBounds (width - 35, edgeHeight + 1, 30, 28);
    menuButton.setBounds (0, edgeHeight, 41, tabRowHeight);
    layOutTabs();

    // The lists keep their height while the shelf grows over them.
    const int top = getTabRowArea().getBottom();
    const int height = laidOutExpanded ? jmax (getHeight(), getExpandedHeight()) : getHeight();

    for (GenericImageList* list : std::initializer_list<GenericImageList*> { &stamps, &userShapes })
    {
        list->setBounds (0, top, width, jmax (height - top, 40));

        if (list->scroller != nullptr)
            list->scroller->setBounds (list->getLocalBounds());
    }

    status.setBounds (132, top + 4, jmax (width - 144, 0), 104);
}

bool KelvaneDesignEditor::ShapeShelf::hitTest (int x, int y)
{
    return y >= edgeHeight || expandTab.getBounds().contains (x, y);
}

void KelvaneDesignEditor::ShapeShelf::paint (Graphics& g)
{
    const auto tabArea = getTabRowArea();
    g.setColour (Colour (0xff222222));
    g.fillRect (getLocalBounds().withTop (tabArea.getBottom()));
    g.setColour (Colour (0xffe8e8e8));
    g.fillRect (tabArea);
    g.setOpacity (1.0f);
    g.drawImage (getInterfaceImage ("bar_top-shadow"), tabArea.withHeight (6).toFloat());
}

// Time

void KelvaneDesignEditor::ShapeShelf::visibilityChanged()
{
    if (isVisible())
        loader.requestRescan();
}

void KelvaneDesignEditor::ShapeShelf::timerCallback()
{
    // What was clicked comes first: a list that is renewed forgets it.
    if (getShownList().isUpdatePending())
        return;

    if (laidOutExpanded && layoutWidth != getWidth() && ! animation.isTimerRunning())
        relayOut();

    // An import that has ended can open or close a panel, and a notice waits until the one before is closed.
    if (! editor.mayInterrupt())
        return;

    if (const auto result = loader.takeResult())
        takeLoaded (*result);

    showProblems();

    if (++ticksSinceScan >= pollsPerScan)
    {
        ticksSinceScan = 0;
        loader.requestRescan();
    }
}
