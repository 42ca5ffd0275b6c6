#include "framework/presets/PresetManager.h"

#include "framework/core/Resources.h"
#include "framework/presets/PanelParts.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/PresetManagerCallback.h"
#include "framework/presets/PresetSegmentController.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/looks/Palette.h"

// The parts of the bar and their places.

namespace
{
constexpr int appRowHeight = 30;
constexpr int arrowWidth = 30;

Component* addContainer (Component& parent, const String& name)
{
    auto* container = new SxComponent();
    setNameAndID (*container, name);
    parent.addAndMakeVisible (container);
    return container;
}

/** Scrolls sideways, without a bar, and takes the content over. */
SxScroller* addTabScroller (Component& parent, const String& name, const String& id, Component* content)
{
    auto* scroller = new SxScroller (name);
    scroller->setComponentID (id);
    scroller->setScrollBarsShown (false, false, false, true);
    scroller->setViewedComponent (content, true);
    content->addMouseListener (scroller, true);
    parent.addAndMakeVisible (scroller);
    return scroller;
}

void addTabs (PresetSegmentController& row, const StringArray& titles, const String& picture, const String& lastPicture,
              const String& suffix)
{
    for (int i = 0; i < titles.size(); ++i)
    {
        const auto name = i + 1 < titles.size() ? picture : lastPicture;
        const auto normal = getInterfaceImage (name + suffix);
        row.addSegment (normal, normal, getInterfaceImage (name + "-active" + suffix), titles[i]);
    }

    row.rebuildSegments();
    row.background.setPositioner (nullptr);
    row.setSize (row.getTotalWidth(), row.getHeight());
    row.background.setBounds (row.getLocalBounds());
}

/** A row that fits stands in the middle of its room. */
void centreScroller (SxScroller& scroller, Rectangle<int> room)
{
    const int width = jmin (room.getWidth(), scroller.getViewedComponent()->getWidth());
    scroller.setBounds (room.withSizeKeepingCentre (jmax (0, width), room.getHeight()));
}

void placeTab (PresetSegmentController::Tab& tab, Rectangle<int> bounds, int labelWidth)
{
    tab.button->setBounds (bounds);
    tab.label->setBounds (bounds.withZeroOrigin().withSizeKeepingCentre (labelWidth, 23));
}
}

// Building

void PresetManager::buildContent()
{
    if (presetList != nullptr)
        return showCategory (categoryRow->getSelectedSegment());

    buildParts (new PresetImageList ("presetImageList", false, *host), false);

    if (host->isLayeredFrame())
    {
        scrollerParent->setVisible (false);
        auto* label = addCaption (*mainInside, {}, "PRESETS", "parent.width / 2 - 40, 0, left + 80, 30");
        label->setFont (Font (15.0f));
        label->setColour (Label::textColourId, Colour (67, 67, 67));
    }

    if (hasAppChoice())
        buildApplicationRow();

    rebuildCategoryTabs();
}

void PresetManager::buildParts (PresetImageList* list, bool arrowsLightUp)
{
    applicationRowHeight = hasAppChoice() ? appRowHeight : 0;
    mainInside = addContainer (*this, "mainInsideComponent");
    tabBarBackground = addPicture (
        *mainInside, {}, hasAppChoice() ? "butn-style-bar-stretch_mac_multiApps" : "butn-style-bar-stretch_mac");
    tabBarBackground->setComponentID ("presetTabBarBackground");

    scrollerParent = addContainer (*mainInside, "scrollerParent");
    tabStrip = new SxComponent();
    tabScroller = addTabScroller (*scrollerParent, "PresetScroller", "PresetScrollerComponent", tabStrip);
    tabScroller->wheelScrollsHorizontally = true;

    const auto addArrow = [&] (const String& name, const String& picture, const String& left)
    {
        return addImageButton (*mainInside, name,
                               { picture, arrowsLightUp ? picture + "-hover" : picture, picture + "-down" },
                               left + ", 0, left + " + String (arrowWidth) + ", top + " + String (tabHeight));
    };
    leftArrow = addArrow ("leftArrowButton", "tool_arrowL", "scrollerParent.left - " + String (arrowWidth));
    rightArrow = addArrow ("rightArrowButton", "tool_arrowR", "scrollerParent.right");
    tabScroller->callback = this;

    presetList = list;
    presetList->callback = this;
    mainInside->addAndMakeVisible (presetList);
    buildButtons();
    leaveFocusOnClicks (*this);
}

ImageButton* PresetManager::addImageButton (Component& parent, const String& name, const StringArray& pictures,
                                            const String& bounds, const String& tooltip)
{
    const auto picture = [&] (int state) { return getInterfaceImage (pictures[jmin (state, pictures.size() - 1)]); };

    // The pictures are light, and so is a bar without application row.
    const auto ink = [this] (uint32 argb) { return hasAppChoice() ? Colour() : Colour (argb); };

    auto* button = new ImageButton (name);
    button->setImages (false, true, true, picture (0), 1.0f, ink (Palette::raised), picture (1), 1.0f,
                       ink (Palette::well), picture (2), 1.0f, ink (Palette::accentDark));
    button->setTooltip (tooltip);
    button->setMouseClickGrabsKeyboardFocus (false);
    button->addListener (this);
    parent.addAndMakeVisible (button);
    setRelativeBounds (*button, bounds);
    return button;
}

void PresetManager::buildButtons()
{
    const bool isOnDarkRow = hasAppChoice();

    hideButton = addImageButton (
        *this, "presetArrowDownButton", { isOnDarkRow ? "ui_arrow-down" : "ui_arrow_down_grey" },
        isOnDarkRow ? "0, 0, left + 41, top + 30" : "0, -1, left + 41, top + 30", "Click to hide the Style Browser.");
    hideButton->setVisible (false);

    showButton = addImageButton (*findMainComponent (*this), "upArrowButton", { "ui_arrow-up" },
                                 "0, parent.height - 33, left + 41, top + 30", "Click to show the Style Browser.");
    showButton->setVisible (false);

    const auto addTool = [&] (const String& name, const String& picture, int fromRight, const String& tooltip)
    {
        const auto normal = isOnDarkRow ? picture + "-down" : picture, down = isOnDarkRow ? picture : picture + "-down";
        return addImageButton (*this, name, { normal, normal, down },
                               "parent.width - " + String (fromRight) + " + 8, 0, left + 28, top + 28", tooltip);
    };

    addButton = addTool ("addPresetButton", "tool_save-preset", 103,
                         "Save Preset. This saves the current settings to a file located in the 'Style Browser' and "
                         "allows you to apply the settings to future projects.");
    removeButton =
        addTool ("removePresetButton", "tool_delete-preset", 55,
                 "Blue delete icons will appear on the preset thumbnails in the 'Style Browser'- use them to "
                 "delete. If you delete a default preset (one that came with the app), go to the File menu in "
                 "Preferences and choose 'Rebuild Default Presets'.");
    randomizeButton =
        addTool ("randomizeEffectButton", "tool_random-style", 150,
                 "Randomizes the settings. This feature keeps the chosen 'Style' and varies the adjust settings.");
    randomizeButton->setVisible (false);
}

void PresetManager::buildApplicationRow()
{
    applicationRow = new PresetSegmentController (true);
    applicationRow->setName ("appSelectionSegmentController");
    applicationRow->callback = this;
    applicationRow->setSize (0, appRowHeight);
    std::swap (applicationRow->selectedColour, applicationRow->unselectedColour);
    addTabs (*applicationRow, callback->getCategoryNames(), "tab-app-name-l", "tab-app-name-r", {});

    auto* room = addGround (*this, "appSelectionScrollerParent", 77, "60, 0, left + parent.width-60-110, top + 30");
    room->toBack();
    applicationScroller = addTabScroller (*room, "appSelectionScroller", "appSelectionScroller", applicationRow);
}

void PresetManager::replaceCategoryRow (bool fitsToText)
{
    delete categoryRow;
    categoryRow = new PresetSegmentController (true);
    categoryRow->setName ("presetSegmentController");
    categoryRow->callback = this;
    categoryRow->fitsToText = fitsToText;
    categoryRow->setEnabled (enabled);
    categoryRow->setSize (0, tabHeight);
    addTabs (*categoryRow, getCategoryNames(), "butn-style-bar-l", "butn-style-bar",
             hasAppChoice() ? "_mac_multi" : "_mac");
    tabStrip->addAndMakeVisible (categoryRow);
    tabScroller->setViewPosition (0, 0);
    refreshExpandedLayout();
}

void PresetManager::rebuildCategoryTabs()
{
    if (presetList == nullptr)
        return buildContent();

    replaceCategoryRow (false);
    buildContent();
}

// Places

void PresetManager::paint (Graphics& g)
{
    g.fillAll (Colour (77, 77, 77));
    g.setColour (Colour (65, 65, 65));
    g.fillRect (getLocalBounds().withHeight (applicationRowHeight));
}

BorderSize<int> PresetManager::getTabMargins() const
{
    return hasAppChoice() ? BorderSize<int>() : BorderSize<int> (0, 60, 0, 110);
}

void PresetManager::resized()
{
    if (categoryRow == nullptr)
        return;

    // While the bar only grows or shrinks, its parts stay as they are.
    const bool keepsWidth = mainInside->getWidth() == getWidth();
    mainInside->setBounds (getLocalBounds().withTrimmedTop (applicationRowHeight));

    if (! keepsWidth)
    {
        layoutCategoryTabs();
        layoutPresetList();
    }
}

void PresetManager::refreshExpandedLayout()
{
    layoutCategoryTabs();
    layoutPresetList();
    applyExpansion();
}

int PresetManager::getTabRowCount() const
{
    const int count = categoryRow != nullptr && scrollerParent->isVisible() ? (int) categoryRow->tabs.size() : 0;

    if (count == 0)
        return 1;

    const int room = jmax (60, getWidth() - getTabMargins().getLeftAndRight());
    const int perRow = jlimit (1, count, room / jmax (categoryRow->getWidestSegment(), 150));
    return (count + perRow - 1) / perRow;
}

void PresetManager::layoutCategoryTabs()
{
    const Rectangle<int> band (getWidth(), (gridLayout ? getTabRowCount() : 1) * tabHeight);
    const auto margins = getTabMargins();
    mainInside->setBounds (getLocalBounds().withTrimmedTop (applicationRowHeight));
    tabBarBackground->setBounds (band);
    scrollerParent->setBounds (band.withTrimmedLeft (margins.getLeft()).withTrimmedRight (margins.getRight()));

    gridLayout ? layoutTabsAsGrid() : layoutTabsInRow();
    categoryRow->setBounds (tabStrip->getLocalBounds());
    categoryRow->background.setBounds (tabStrip->getLocalBounds());
    centreScroller (*tabScroller, scrollerParent->getLocalBounds());
    updateArrowButtons();

    if (applicationScroller != nullptr)
        centreScroller (*applicationScroller, { getWidth() - 60 - 110, appRowHeight });
}

void PresetManager::layoutTabsInRow()
{
    for (int i = 0; i < (int) categoryRow->tabs.size(); ++i)
    {
        const int width = jmax (1, categoryRow->getSegmentWidth (i));
        placeTab (categoryRow->tabs[(size_t) i], { categoryRow->getSegmentX (i), 0, width, tabHeight },
                  jmax (width, 190));
    }

    tabStrip->setSize (categoryRow->getTotalWidth(), tabHeight);
}

void PresetManager::layoutTabsAsGrid()
{
    const int count = (int) categoryRow->tabs.size(), rows = getTabRowCount();
    const int width = jmax (1, scrollerParent->getWidth()), perRow = jmax (1, (count + rows - 1) / rows);

    for (int i = 0; i < count; ++i)
    {
        const int left = width * (i % perRow) / perRow, right = width * (i % perRow + 1) / perRow;
        placeTab (categoryRow->tabs[(size_t) i], { left, i / perRow * tabHeight, right - left, tabHeight },
                  right - left);
    }

    tabStrip->setSize (width, rows * tabHeight);
    tabScroller->setViewPosition (0, 0);
}

void PresetManager::layoutPresetList()
{
    const int top = (gridLayout ? getTabRowCount() : 1) * tabHeight;
    const int room = gridLayout ? getExpandedHeight() - applicationRowHeight - top : 0;
    presetList->setBounds (0, top, getWidth(), jmax (presetList->gridCellSize, room));
}

void PresetManager::updateArrowButtons()
{
    const int hidden = scrollerParent->isVisible() ? tabStrip->getWidth() - tabScroller->getMaximumVisibleWidth() : 0;
    const int x = tabScroller->getViewPositionX();
    leftArrow->setVisible (hidden > 0 && x > 0);
    rightArrow->setVisible (hidden > 0 && x < hidden);
}
