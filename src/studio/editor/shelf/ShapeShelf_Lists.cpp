#include "engine/design/ShapeCatalogue.h"
#include "framework/core/Resources.h"
#include "framework/widgets/looks/Palette.h"
#include "studio/editor/shelf/ShapeShelf.h"

// The shelf's tabs, and the list of the selected one.

namespace
{
constexpr int tabRowHeight = 30, tabRowTop = 14, smallestTabWidth = 180;
constexpr int itemCell = 112;
const char* const tabSetting = "KelvaneStampCategory";
const char* const userShapesName = "User Shapes";
} // namespace

// Tabs

void KelvaneDesignEditor::ShapeShelf::buildTabs()
{
    for (const auto& category : getShapeCategories())
        categories.push_back ({ category.displayName, category.groupName });

    categories.push_back ({ userShapesName, {} });

    tabs.setName ("designShelfTabs");
    tabs.callback = this;
    tabs.setSize (smallestTabWidth, tabRowHeight);

    for (const auto& category : categories)
    {
        const String picture = category.groupName.isEmpty() ? "butn-style-bar" : "butn-style-bar-l";
        const auto normal = getInterfaceImage (picture);
        tabs.addSegment (normal, normal, getInterfaceImage (picture + "-active"), category.title);
    }

    tabs.rebuildSegments();
    tabHost.addAndMakeVisible (tabs);

    const auto* settings = getSettings();
    const auto stored = settings != nullptr ? settings->getValue (tabSetting) : String();
    int index = 0;

    for (size_t i = 0; i < categories.size(); ++i)
        if (const auto& name = categories[i].groupName;
            name.isEmpty() ? stored.startsWith (userShapesName) : name == stored)
            index = (int) i;

    selectTab (index, false);
}

void KelvaneDesignEditor::ShapeShelf::selectTab (int index, bool remember)
{
    selectedTab = jlimit (0, (int) categories.size() - 1, index);
    tabs.setSelectedSegment (selectedTab);

    const auto& category = categories[(size_t) selectedTab];

    if (remember)
        editor.storeSetting (tabSetting, showsUserShapes() ? String (userShapesName) : category.groupName);

    stamps.setVisible (! showsUserShapes());
    userShapes.setVisible (showsUserShapes());
    deleteToggle.setVisible (showsUserShapes());

    if (showsUserShapes())
    {
        refreshUserList();
    }
    else
    {
        setDeleteMode (false);
        status.setVisible (false);
        stamps.selectedIndex = -1;
        stamps.setCategory (category.groupName);
        layOutList (stamps, [this] (int i) { return stamps.itemNames[i].replaceCharacter ('_', ' '); });
    }

    resized();
    repaint();

    if (! tabScroller.getBounds().isEmpty())
        tabScroller.scrollToAnimated (getTabPosition(), false, true);
}

/** Where the tab row stands with the selected tab in the middle. */
Point<int> KelvaneDesignEditor::ShapeShelf::getTabPosition() const
{
    return { tabs.tabs[(size_t) selectedTab].button->getBounds().getCentreX() - tabScroller.getWidth() / 2, 0 };
}

int KelvaneDesignEditor::ShapeShelf::getTabSpace (int width) const
{
    return jmax (width - menuButton.getRight() - (deleteToggle.isVisible() ? 38 : 0), 60);
}

int KelvaneDesignEditor::ShapeShelf::getTabRowCount (int width) const
{
    const int count = (int) categories.size();
    const int perRow = jlimit (1, count, getTabSpace (width) / 150);
    return (count + perRow - 1) / perRow;
}

/** In one row that scrolls, or in as many rows as they need while the shelf is high. */
void KelvaneDesignEditor::ShapeShelf::layOutTabs()
{
    const int count = (int) categories.size();
    const int left = menuButton.getRight(), space = getTabSpace (getWidth());
    const int tabWidth = jmax (tabs.defaultTabWidth, smallestTabWidth);
    const int rows = laidOutExpanded ? getTabRowCount (getWidth()) : 1;
    const int perRow = (count + rows - 1) / rows;
    const int rowWidth = laidOutExpanded ? space : tabWidth * count;

    for (int i = 0; i < count; ++i)
    {
        auto& tab = tabs.tabs[(size_t) i];
        const int x = rowWidth * (i % perRow) / perRow;
        tab.button->setBounds (x, tabRowHeight * (i / perRow), rowWidth * (i % perRow + 1) / perRow - x, tabRowHeight);
        tab.label->setSize (jmin (tab.button->getWidth() + 10, 190), 23);
        tab.label->setCentrePosition (tab.button->getWidth() / 2, tabRowHeight / 2);
    }

    const Rectangle<int> area (rowWidth, tabRowHeight * rows);
    tabs.background.setPositioner (nullptr);
    tabs.background.setBounds (area);
    tabs.setBounds (area);
    tabHost.setBounds (area.withPosition (tabHost.getPosition()));

    const int arrowWidth = ! laidOutExpanded && space < rowWidth ? 26 : 0;
    const int widthBefore = tabScroller.getWidth();
    tabScroller.setBounds (left + arrowWidth, tabRowTop, jmax (space - 2 * arrowWidth, 60), area.getHeight());
    leftArrow.setBounds (left + 1, tabRowTop + 3, 24, 24);
    rightArrow.setBounds (left + space - 25, tabRowTop + 3, 24, 24);

    if (laidOutExpanded)
        tabScroller.setViewPosition (0, 0);
    else if (tabScroller.getWidth() != widthBefore)
        tabScroller.setViewPosition (getTabPosition());

    updateTabArrows();
}

void KelvaneDesignEditor::ShapeShelf::updateTabArrows()
{
    const int hidden = tabHost.getWidth() - tabScroller.getViewWidth(), x = tabScroller.getViewPositionX();
    leftArrow.setVisible (hidden > 0 && x > 0);
    rightArrow.setVisible (hidden > 0 && x < hidden);
}

void KelvaneDesignEditor::ShapeShelf::scrollTabs (int direction)
{
    const int step = jmax (4 * tabScroller.getViewWidth() / 5, 60);
    tabScroller.scrollToAnimated ({ tabScroller.getViewPositionX() + direction * step, 0 }, false, true);
}

void KelvaneDesignEditor::ShapeShelf::scrollerVisibleAreaChanged (SxScroller*) { updateTabArrows(); }

void KelvaneDesignEditor::ShapeShelf::segmentSelected (int index, PresetSegmentController*, Button*)
{
    if (tabScroller.dragged)
        tabs.setSelectedSegment (selectedTab);
    else
        selectTab (index, true);
}

void KelvaneDesignEditor::ShapeShelf::showTabMenu()
{
    const int count = (int) categories.size();
    const auto* window = getTopLevelComponent();
    const int y = window->getLocalPoint (&menuButton, Point<int>()).y;
    const int space = jmax (y, window->getHeight() - y - menuButton.getHeight());
    const int rowHeight = jlimit (22, 32, (space - 48) / count - 3);

    tabMenu = std::make_unique<SxPopoverComboBox> ("designShelfTabList", 240, count * (rowHeight + 3), false);
    tabMenu->setItemHeight (rowHeight);
    tabMenu->callback = this;

    for (int i = 0; i < count; ++i)
        tabMenu->addItem (categories[(size_t) i].title, 14.0f, Colour (i == selectedTab ? 0xff00baca : Palette::text));

    tabMenu->showPopover (&menuButton);
}

void KelvaneDesignEditor::ShapeShelf::popoverItemChosen (SxPopoverComboBox*, int index)
{
    tabMenu = nullptr;
    selectTab (index, true);
}

// Lists

GenericImageList& KelvaneDesignEditor::ShapeShelf::getShownList()
{
    return showsUserShapes() ? static_cast<GenericImageList&> (userShapes) : stamps;
}

/** Builds a list's items anew, each with its name on a strip along its lower edge. */
void KelvaneDesignEditor::ShapeShelf::layOutList (GenericImageList& list, const std::function<String (int)>& getName)
{
    constexpr int nameHeight = 17;
    const int width = jmax (getWidth(), 180);

    list.cancelPendingUpdate();
    list.clearItemButtons();
    itemNames.clear();
    deleteButtons.clear();
    layoutWidth = getWidth();

    if (list.itemCount == 0)
        return;

    if (laidOutExpanded)
    {
        list.columnCount = jmax ((width - 16) / itemCell, 1);
        list.rowCount = 0;
        list.setSize (width, jmax (getExpandedHeight() - getTabRowArea().getBottom(), itemCell));
    }
    else
    {
        list.columnCount = list.rowCount = 1;
        list.setSize (width, itemCell);
    }

    list.refreshItems();
    list.scroller->setPositioner (nullptr);
    list.scroller->setScrollBarThickness (10);
    list.scroller->setScrollBarsShown (laidOutExpanded, ! laidOutExpanded);

    for (int i = 0; i < (int) list.itemButtons.size(); ++i)
    {
        auto* button = list.itemButtons[(size_t) i];
        button->setBufferedToImage (false);
        button->setTooltip (getName (i));

        auto* name = new Label ("shelfShapeName", getName (i));
        name->setFont (Font (10.0f));
        name->setJustificationType (Justification::centred);
        name->setColour (Label::textColourId, Colours::white);
        name->setColour (Label::backgroundColourId, Colour (0x99000000));
        name->setMinimumHorizontalScale (0.7f);
        name->setInterceptsMouseClicks (false, false);
        name->setBounds (button->getLocalBounds().removeFromBottom (nameHeight));
        button->addAndMakeVisible (name);
        itemNames.push_back (name);
    }

    selectShape (list, -1);
}

void KelvaneDesignEditor::ShapeShelf::selectShape (GenericImageList& list, int index)
{
    list.selectItem (index);

    if (list.selectionFrame != nullptr)
        list.selectionFrame->setVisible (index >= 0);
}

/** For another width or arrangement; what was selected stays so and in view. */
void KelvaneDesignEditor::ShapeShelf::relayOut()
{
    auto& list = getShownList();
    const int selected = list.selectedIndex;
    resized();
    selectTab (selectedTab, false);

    if (isPositiveAndBelow (selected, list.itemCount))
    {
        selectShape (list, selected);
        scrollToSelection();
    }
}

void KelvaneDesignEditor::ShapeShelf::scrollToSelection()
{
    auto& list = getShownList();

    if (! isPositiveAndBelow (list.selectedIndex, (int) list.itemButtons.size()))
        return;

    auto& view = *list.scroller;
    const auto centre = list.itemButtons[(size_t) list.selectedIndex]->getBounds().getCentre();
    view.setViewPosition (laidOutExpanded ? 0 : jmax (0, centre.x - view.getViewWidth() / 2),
                          laidOutExpanded ? jmax (0, centre.y - view.getViewHeight() / 2) : 0);
}

void KelvaneDesignEditor::ShapeShelf::imageListItemSelected (Component* list, int index)
{
    if (list == &userShapes)
        return chooseUserShape (index);

    selectShape (stamps, index);
    editor.addStamp (stamps.getAssetPath (index));
    setExpanded (false, true);
}
