#include "framework/presets/GenericImageList.h"

#include "framework/core/Resources.h"
#include "framework/image/BinaryPack.h"
#include "framework/image/ImageDecoder.h"
#include "framework/presets/ImageListButton.h"
#include "framework/presets/ImageListModalContainer.h"
#include "framework/presets/ImageStore.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxCheckboxImageButton.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/panels/SxPanelComponent.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/panels/WhiteTurquoiseBorderComponent.h"
#include "framework/widgets/pictures/HorizontalTileComponent.h"

namespace
{
constexpr int panelWidth = 256;
constexpr int slideMs = 300;

enum TimerId
{
    followWindow = 100,
    parkPanel,
    reportChoice,
    endModal
};

const String autoCloseSetting ("shouldCloseImageList");

/** Grows when a list reads its source again, so that no list finds the former pictures. */
int sourceRevision = 0;

/** In the toolkit's cache, which drops pictures that nobody has shown for some seconds. */
template <class Load>
Image getCachedPicture (const String& key, const Load& load)
{
    const auto hash = ("GenericImageList/" + key).hashCode64();
    auto picture = ImageCache::getFromHashCode (hash);

    if (picture.isNull())
    {
        picture = load();

        if (picture.isValid())
            ImageCache::addImageToCache (picture, hash);
    }

    return picture;
}

Component* getEffectControlPanel()
{
    auto* host = AppHost::getInstance();
    return host != nullptr ? host->getEffectControlPanel() : nullptr;
}

bool closesAfterChoice()
{
    auto* settings = findUserSettings();
    return settings == nullptr || settings->getBoolValue (autoCloseSetting, true);
}
} // namespace

GenericImageList::GenericImageList (bool fullWindowToUse, bool modalToUse, const String& modalBoundsToUse,
                                    bool framedToUse)
    : fullWindow (fullWindowToUse)
    , modal (modalToUse)
    , framed (framedToUse)
    , modalBounds (modalToUse && modalBoundsToUse.isEmpty() ? "0, 0, left + parent.width, top + parent.height"
                                                            : modalBoundsToUse)
{
    setName ("ImageListMainComponent");
}

GenericImageList::~GenericImageList()
{
    animator.cancelAllAnimations (false);
    removePanel();
}

// Items

void GenericImageList::listItems()
{
    itemNames =
        storeName.isEmpty() ? getBinaryPackEntryNames (source, false) : ImageStore::listKeys (source, storeName);
    itemCount = itemNames.size();
}

void GenericImageList::setItemSource (const String& newSource, const String& newStoreName)
{
    source = newSource;
    storeName = newStoreName;
    listItems();
}

void GenericImageList::reloadItems()
{
    if (source.isNotEmpty())
        ++sourceRevision;

    clearItemButtons();

    if (source.isNotEmpty())
        listItems();

    refreshItems();
}

void GenericImageList::setColumnCount (int count)
{
    columnCount = count;
    clearItemButtons();
    refreshItems();
}

void GenericImageList::refreshItems()
{
    buildItemButtons (rebuildOnOpen);

    if (rebuildOnOpen)
        clearItemButtons();
}

Image GenericImageList::getItemImage (int index)
{
    if (index < 0 || index >= itemCount)
        return {};

    if (source.isEmpty())
    {
        if (itemData == nullptr || itemSizes == nullptr)
            return {};

        return getCachedPicture (String::toHexString ((pointer_sized_int) itemData[index]),
                                 [&]
                                 {
                                     MemoryInputStream stream (itemData[index], (size_t) itemSizes[index], false);
                                     return decodeImage (stream);
                                 });
    }

    const auto name = itemNames[index];
    return getCachedPicture (String (sourceRevision) + "/" + storeName + "/" + source + "/" + name,
                             [&] {
                                 return storeName.isEmpty() ? loadBinaryPackImage (source, name)
                                                            : ImageStore::readImage (name, source, storeName);
                             });
}

Array<File> GenericImageList::findFolderPictures (const String& folderName)
{
    const auto folder = File::getSpecialLocation (File::currentExecutableFile).getSiblingFile (folderName);
    auto files = folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::noCycles);

    // A pattern would tell "JPG" from "jpg" on some systems.
    files.removeIf ([] (const File& file) { return ! file.hasFileExtension ("JPG"); });
    return files;
}

// Building

void GenericImageList::buildItemButtons (bool skipItems)
{
    if (scroller != nullptr || ! itemButtons.empty())
        return;

    createScroller();

    if (popOut)
    {
        buildListButton();

        if (modal)
            buildModalContainer (title);
        else
            buildPanel();
    }
    else if (framed)
    {
        buildFrame();
    }
    else
    {
        addAndMakeVisible (scroller);
        setRelativeBounds (*scroller, "0, 0, left + parent.width, top + parent.height");
    }

    buildGrid (skipItems);

    if (panel != nullptr && panel->getParentComponent() != nullptr)
        panel->getParentComponent()->removeChildComponent (panel);

    selectItem (selectedIndex);
}

void GenericImageList::createScroller()
{
    setInterceptsMouseClicks (false, true);
    scroller = new SxScroller ("ImageListScroller");
    scroller->setComponentID ("scrollerComponent");
    scroller->addMouseListener (this, true);
}

void GenericImageList::buildListButton()
{
    if (listButton != nullptr)
        return;

    addPicture (*this, {}, "shadow-image-list", "2, 2, left + parent.width - 2, top + parent.height - 2");

    auto* border = new WhiteTurquoiseBorderComponent();
    border->setName ("TempImageComp");
    border->setInterceptsMouseClicks (false, false);
    addAndMakeVisible (border);
    setRelativeBounds (*border, "0, 0, left + parent.width, top + parent.height");

    addListButton();
}

void GenericImageList::addListButton()
{
    listButton = new SxImageButton (closedName);
    setPicture (*listButton, false, getInterfaceImage ("drag-image-here_smaller"), 0.8f, 0.9f, 1.0f);
    listButton->addListener (this);
    listButton->setTitle (title);
    addAndMakeVisible (listButton);
    setRelativeBounds (*listButton, "2, 2, left + parent.width - 4, top + parent.height - 4");
    showOnListButton (0);
}

void GenericImageList::buildModalContainer (const String& heading)
{
    constexpr int callOutBorder = 60;
    framed = false;
    modalContainer = std::make_unique<SxPanelComponent> (false, false);

    // The expressions speak of the main component, but what they give has to fit into it together with the box.
    if (auto* main = findMainComponent (*this))
    {
        main->addChildComponent (*modalContainer);
        setRelativeBounds (*modalContainer, modalBounds);
        modalContainer->setPositioner (nullptr); // first, or it would size itself for no parent
        main->removeChildComponent (modalContainer.get());
        modalContainer->setSize (jmin (modalContainer->getWidth(), main->getWidth() - callOutBorder),
                                 jmin (modalContainer->getHeight(), main->getHeight() - callOutBorder));
    }

    modalContainer->setTitle (heading);
    modalContainer->buildFrame();
    modalContainer->addAndMakeVisible (scroller);
    setRelativeBounds (*scroller, "0, 27, left + parent.width, top + parent.height - 41");
}

void GenericImageList::buildPanel()
{
    panel.deleteAndZero();
    panel = fullWindow ? new SxComponent ("slideComponent") : new ImageListModalContainer (*this);
    panel->setBounds (getParkedBounds());

    const String overhang (getOverhang());
    const auto right = "left + parent.width + " + overhang;
    addGround (*panel, "titleBar", 34, "0, 29, " + right + ", top + parent.height");
    addGround (*panel, "titleBar", 65, "0, parent.height - 70, " + right + ", top + parent.height");
    addGround (*panel, "titleBar", 65, "0, 0, " + right + ", top + 30");
    addPicture (*panel, {}, "bar_top-shadow", "0, 0, left + parent.width, top + 8");
    panel->addAndMakeVisible (scroller);
    addTitle (*panel, title, "0, 3, left + parent.width - " + overhang + " - 5, top + 23");
    setRelativeBounds (*scroller, "2, 35, left + parent.width - " + overhang + " - 2, parent.height - 71");
}

void GenericImageList::buildFrame()
{
    addBand (*this, "ui_rpanel-top", "0, 0, left + parent.width, top + 27");
    addBand (*this, "ui_bpanel", "0, 27, left + parent.width, top + parent.height - 27 - 27");
    addBand (*this, "ui_rpanel-bottom", "0, parent.height - 27, left + parent.width, top + 27");
    addPicture (*this, "topInsetImgComp", "ui_inset-rpanel-top", "3, 30, left + parent.width - 6, top + 27");
    addPicture (*this, "centerInsetImgComp", "ui_inset-rpanel-center",
                "3, 27, left + parent.width - 6, parent.height - 27 - 71");
    addGround (*this, {}, 32, "4, 27, left + parent.width - 7, parent.height - 27 - 71");
    addPicture (*this, "bottomInsetImgComp", "ui_inset-rpanel-bottom",
                "3, parent.height - 27 - 71, left + parent.width - 6, top + 27");
    addTitle (*this, title, "0, 3, left + parent.width, top + 23");
    addAndMakeVisible (scroller);
    setRelativeBounds (*scroller, "0, 30, left + parent.width - 2, parent.height - 73");
}

void GenericImageList::addCloseControls (Component& parent)
{
    const auto picture = getInterfaceImage ("butn_iphone-dialog"),
               pressed = getInterfaceImage ("butn_iphone-dialog-down");

    cancelButton = new SxImageButton (cancelName);
    cancelButton->setImages (false, true, true, picture, 1.0f, {}, picture, 1.0f, {}, pressed, 1.0f, {});
    cancelButton->addListener (this);
    parent.addAndMakeVisible (cancelButton);
    setRelativeBounds (*cancelButton, fullWindow
                                          ? "(parent.width / 2) - (width / 2), parent.height - 31 - 17, left + "
                                                + String (picture.getWidth() / 2) + ", top + "
                                                + String (picture.getHeight() / 2)
                                          : "(parent.width / 2) - (width / 2) - 25, parent.height - 31 - 30 + 1, "
                                            "left + 92, top + 31");
    addCaption (*cancelButton, "cancelImageListLabel", "Close", "0, 0, left + parent.width, top + parent.height");

    if (fullWindow)
        return;

    autoCloseCheckbox = new SxCheckbox ("shouldCloseImageListCheckbox", "Check to Auto-Close", this);
    parent.addAndMakeVisible (autoCloseCheckbox);
    setRelativeBounds (*autoCloseCheckbox,
                       "(parent.width / 2) - (width / 2) + 4, parent.height - 31 + 7, left + 160, top + 14");
    autoCloseCheckbox->captionLabel->setColour (Label::textColourId, Colour (154, 155, 157));
    autoCloseCheckbox->boxButton->setTooltip ("Close the list as soon as you choose a picture.");
    autoCloseCheckbox->setChecked (closesAfterChoice());
}

void GenericImageList::buildGrid (bool skipItems)
{
    constexpr int stripGap = 15;
    constexpr int firstTop = 5;

    columnCount = jmax (1, columnCount);
    horizontal = columnCount == 1 && rowCount != 0;

    const int viewWidth = scroller->getWidth();
    itemSize = jmax (1, horizontal ? scroller->getHeight() - 12 : (viewWidth - 16) / columnCount - 12);

    const int gap = horizontal ? stripGap : jmax (0, (viewWidth - columnCount * itemSize) / (columnCount + 1));
    const int width = horizontal ? gap + itemCount / rowCount * (gap + itemSize) : viewWidth;
    const int firstLeft = insetButtons ? gap - 4 : gap;
    Point<int> position (firstLeft, firstTop);

    auto* grid = new SxComponent ("insideComponent");

    for (int i = 0; i < itemCount && ! skipItems; ++i)
    {
        if (i > 0)
        {
            if (width < position.x + gap + 2 * itemSize)
                position = { firstLeft, position.y + itemSize + gap };
            else
                position.x += itemSize + gap;
        }

        addItem (*grid, i, position);
    }

    if (popOut ? panel != nullptr : framed)
        addCloseControls (popOut ? *panel : *this);

    grid->setSize (width, position.y + itemSize + gap);
    grid->addMouseListener (scroller, true);
    scroller->dragScrollsHorizontally = horizontal;
    scroller->setScrollBarsShown (! horizontal, horizontal);
    scroller->setScrollBarThickness (horizontal ? 5 : 10);

    if (horizontal)
    {
        scroller->setPositioner (nullptr);
        scroller->setSize (viewWidth, (rowCount + 2) * gap + rowCount * itemSize);
    }

    scroller->setViewedComponent (grid, true);
    savedViewPosition = scroller->getViewPosition();
}

void GenericImageList::addItem (Component& grid, int index, Point<int> position)
{
    const Rectangle<int> area (position.x, position.y, itemSize, itemSize);

    if (showShadows)
        addPicture (grid, {}, "shadow-preset")->setBounds (area.withSize (itemSize + 8, itemSize + 8));

    const String name (index);
    auto* button = hoverPreview ? new ImageListButton (name) : new SingleClickButton<SxImageButton> (name);
    setPicture (*button, true, getItemImage (index), 1.0f, 1.0f, 0.7f);
    button->setBufferedToImage (true);
    button->setBounds (insetButtons ? area + Point<int> (4, 4) : area);
    button->addListener (this);
    button->setTitle (itemNames[index]);
    grid.addAndMakeVisible (button);
    itemButtons.push_back (button);

    if (showNumbers)
        addNumber (*button, index);

    if (index == 0)
        addSelectionFrame (grid, area);
}

void GenericImageList::addNumber (Component& item, int index) const
{
    const int side = (int) ((float) itemSize * 0.3f);
    const auto centre = item.getLocalBounds();
    addPicture (item, {}, "Thumbnail_Number-Circle")->setBounds (centre.withSizeKeepingCentre (side, side));

    auto* number = addCaption (item, "numberLabel", String (index + 1), "0, 0, 0, 0");
    number->setPositioner (nullptr);
    number->setFont (Font (9.0f));
    number->setMinimumHorizontalScale (0.65f);
    number->setBorderSize ({});
    number->setBounds (centre.withSizeKeepingCentre (side + 4, side));
}

void GenericImageList::addSelectionFrame (Component& grid, Rectangle<int> itemArea)
{
    selectionFrame = addPicture (grid, {}, "ImageListBorder");
    selectionFrame->setBounds (itemArea.expanded (3));
    selectionFrame->setVisible (showSelectionFrame);
}

void GenericImageList::removePanel()
{
    if (callOutBox != nullptr)
    {
        callOutBox->closeListener = nullptr;
        callOutBox->endModal();
        callOutBox.deleteAndZero();
    }

    if (std::exchange (panelIsModal, false) && panel != nullptr && AppHost::getInstance() != nullptr)
        AppHost::getInstance()->endModalPanel (panel);

    panel.deleteAndZero();
    modalContainer = nullptr;
}

void GenericImageList::clearItemButtons()
{
    if (popOut)
        removePanel();
    else if (framed)
        deleteAllChildren(); // the next build makes the frame, too
    else
        delete scroller;

    scroller = nullptr;
    cancelButton = nullptr;
    autoCloseCheckbox = nullptr;
    selectionFrame = nullptr;
    itemButtons.clear();
}

// Opening and closing

Rectangle<int> GenericImageList::getParkedBounds() const
{
    auto* main = findMainComponent (*const_cast<GenericImageList*> (this));
    const auto window = main != nullptr ? main->getLocalBounds() : Rectangle<int>();

    if (fullWindow)
        return window.withX (window.getWidth() + 1);

    auto* column = getEffectControlPanel();
    const int top = column != nullptr && main != nullptr ? main->getLocalPoint (column, Point<int>()).y : 33;
    return { window.getWidth() + 1, top, panelWidth + getOverhang(), column != nullptr ? column->getHeight() : 256 };
}

void GenericImageList::togglePopOut()
{
    if (listButton != nullptr)
        buttonClicked (listButton);
}

void GenericImageList::openPopOut()
{
    if (rebuildOnOpen)
        buildItemButtons (false);

    auto* main = findMainComponent (*this);

    if (main == nullptr)
        return;

    if (modal)
    {
        callOutBox.deleteAndZero();
        callOutBox = new SxCallOutBox (*modalContainer, main->getLocalArea (listButton, listButton->getLocalBounds()),
                                       main, true);
        callOutBox->closeListener = this;
        callOutBox->beginModal();
        opened = true;
        return;
    }

    if (panel == nullptr || animator.isAnimating (panel))
        return;

    const int duration = fullWindow ? 0 : slideMs;
    const auto parked = getParkedBounds();
    panel->setPositioner (nullptr);
    panel->setBounds (parked);
    main->addAndMakeVisible (panel);

    panel->removeKeyListener (this);
    panel->addKeyListener (this);
    panel->setWantsKeyboardFocus (true);

    animator.animateComponent (panel, parked.withX (main->getWidth() - (fullWindow ? main->getWidth() : panelWidth)),
                               1.0f, duration, false, 0.5, 0.5, easeEnter);
    scroller->setViewPosition (savedViewPosition);
    startTimer (followWindow, duration);
    stopTimer (parkPanel);
    listButton->setName (openedName);

    if (! fullWindow && AppHost::getInstance() != nullptr)
    {
        panelIsModal = true;
        AppHost::getInstance()->beginModalPanel (panel, 0);
    }

    panel->grabKeyboardFocus();

    if (autoCloseCheckbox != nullptr)
        autoCloseCheckbox->setChecked (closesAfterChoice());

    opened = true;
}

void GenericImageList::closeAnimated()
{
    if (panel == nullptr || panel->getParentComponent() == nullptr || animator.isAnimating (panel))
        return;

    const int duration = fullWindow ? 0 : slideMs;
    const int distance = 1 + (fullWindow ? panel->getWidth() : panelWidth);
    panel->setPositioner (nullptr);
    animator.animateComponent (panel, panel->getBounds().translated (distance, 0), 1.0f, duration, false, 0.0, 0.0,
                               easeLeave);
    stopTimer (followWindow);
    startTimer (parkPanel, duration);
    startTimer (endModal, duration);
    listButton->setName (closedName);
    opened = false;
}

void GenericImageList::closeImageListPopup()
{
    for (int timer : { followWindow, parkPanel, reportChoice, endModal })
        stopTimer (timer);

    animator.cancelAllAnimations (false);

    if (callOutBox != nullptr)
        callOutBox->mouseUpAttemptWhenModal();

    if (panel != nullptr && panel->getParentComponent() != nullptr)
    {
        timerCallback (parkPanel);
        timerCallback (endModal);
    }

    if (listButton != nullptr)
        listButton->setName (closedName);

    opened = false;
}

void GenericImageList::timerCallback (int timerId)
{
    stopTimer (timerId);

    if (timerId == reportChoice)
    {
        triggerAsyncUpdate();
    }
    else if (timerId == followWindow && panel != nullptr)
    {
        const auto size = getParkedBounds();
        auto* column = getEffectControlPanel();
        const auto id = column != nullptr ? column->getComponentID() : String();
        const auto height = id.isNotEmpty() ? id + ".height" : String (size.getHeight());

        animator.cancelAnimation (panel, true);
        setRelativeBounds (*panel, fullWindow ? "0, 0, left + parent.width, top + parent.height"
                                              : "parent.width - " + String (panelWidth) + ", " + String (size.getY())
                                                    + ", left + " + String (size.getWidth()) + ", top + " + height);
    }
    else if (timerId == parkPanel && panel != nullptr && panel->getParentComponent() != nullptr)
    {
        panel->setPositioner (nullptr);
        panel->setBounds (getParkedBounds());
        panel->getParentComponent()->removeChildComponent (panel);
    }
    else if (timerId == endModal)
    {
        if (std::exchange (panelIsModal, false) && AppHost::getInstance() != nullptr)
            AppHost::getInstance()->endModalPanel (panel);

        if (rebuildOnOpen)
            clearItemButtons();
    }
}

// Choosing

void GenericImageList::buttonClicked (Button* button)
{
    const auto name = button->getName();

    if (name == closedName)
        openPopOut();
    else if (name == openedName)
        closeAnimated();
    else if (name != cancelName)
        chooseItem (*button);
    else if (! framed)
        closeAnimated();
    else if (cancelHandler)
        cancelHandler (button);
}

void GenericImageList::chooseItem (Button& item)
{
    if (scroller->dragged)
        return;

    savedViewPosition = scroller->getViewPosition();
    selectedIndex = item.getName().getIntValue();
    moveSelectionFrame (item.getPosition());

    if (listButton == nullptr)
    {
        triggerAsyncUpdate();
        return;
    }

    showOnListButton (selectedIndex);

    if (modal)
    {
        triggerAsyncUpdate();

        if (callOutBox != nullptr)
            callOutBox->mouseUpAttemptWhenModal();
    }
    else if (closesAfterChoice())
    {
        closeAnimated();
        reportAfterClosing();
    }
    else
    {
        triggerAsyncUpdate();
    }
}

void GenericImageList::reportAfterClosing() { startTimer (reportChoice, slideMs + 50); }

// Nothing after the call: the owner may delete the list.
void GenericImageList::handleAsyncUpdate()
{
    if (callback != nullptr)
        callback->imageListItemSelected (this, selectedIndex);
}

void GenericImageList::moveSelectionFrame (Point<int> itemPosition)
{
    if (selectionFrame == nullptr)
        return;

    selectionFrame->setTopLeftPosition (itemPosition - Point<int> (3, 3));
    selectionFrame->toFront (false);
}

void GenericImageList::showOnListButton (int index)
{
    if (listButton != nullptr && index >= 0 && index < itemCount)
        setPicture (*listButton, false, getItemImage (index), 0.8f, 0.9f, 1.0f);
}

void GenericImageList::selectItem (int index)
{
    selectedIndex = index;
    showOnListButton (index);

    if (index < 0 || index >= (int) itemButtons.size())
        return;

    const auto position = itemButtons[(size_t) index]->getPosition();
    moveSelectionFrame (position);

    if (listButton != nullptr)
    {
        const int half = itemSize / 2;
        const int top = position.y > half + itemSize ? position.y - half - itemSize : position.y;
        savedViewPosition = { 0, top < 10 ? 0 : top };
    }
}

void GenericImageList::selectItemByName (const String& name)
{
    const auto file = name.fromLastOccurrenceOf ("\\", false, false);
    const auto searched = storeName.isNotEmpty()    ? name
                          : file.containsChar ('.') ? file.upToLastOccurrenceOf (".", false, false)
                                                    : file;

    int index = itemNames.size() - 1;

    while (index >= 0 && itemNames[index] != searched)
        --index;

    if (index < 0 && storeName.isEmpty())
        index = 0;

    selectItem (index);

    if (index < 0 || index >= (int) itemButtons.size())
        moveSelectionFrame ({ -197, -197 });
}

// Controls of the panel

void GenericImageList::controlChanged (Component* control)
{
    if (control != nullptr && control == callOutBox)
    {
        opened = false;
        callOutBox.deleteAndZero();

        if (rebuildOnOpen)
            startTimer (endModal, 0);
    }
    else if (control != nullptr && control == autoCloseCheckbox)
    {
        if (auto* settings = findUserSettings())
        {
            settings->setValue (autoCloseSetting, autoCloseCheckbox->isChecked());
            settings->saveIfNeeded();
        }
    }
}

bool GenericImageList::keyPressed (const KeyPress& key, Component*)
{
    if (key != KeyPress::escapeKey || cancelButton == nullptr)
        return false;

    buttonClicked (cancelButton);
    return true;
}
