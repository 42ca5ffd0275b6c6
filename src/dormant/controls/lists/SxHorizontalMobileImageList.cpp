#include "dormant/controls/lists/SxHorizontalMobileImageList.h"

#include "framework/core/Resources.h"
#include "framework/presets/ImageListModalContainer.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/fields/Caption.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/panels/SxScroller.h"
#include "framework/widgets/pictures/HorizontalTileComponent.h"

namespace
{
constexpr int panelHeight = 120, rowHeight = 83; // of a panel with one row, and of each further one
constexpr int firstTop = 5, gap = 15;
constexpr int shadow = 8; // to the right of an item and below it
}

SxHorizontalMobileImageList::SxHorizontalMobileImageList()
    : GenericImageList (false, false, "0, 0, left + parent.width, top + parent.height", false)
{
}

void SxHorizontalMobileImageList::buildItemButtons (bool skipItems)
{
    if (scroller != nullptr || ! itemButtons.empty())
        return;

    createScroller();
    rowCount = popOut ? jmax (1, rowCount) : 1;

    if (! popOut)
    {
        addAndMakeVisible (scroller);
        setRelativeBounds (*scroller, "0,0, parent.width, parent.height");
    }
    else if (modal)
    {
        buildStripButton();
        buildModalContainer ({});
    }
    else
    {
        buildStripButton();
        buildStripPanel();
    }

    buildStrip (skipItems);
    selectItem (selectedIndex);
}

void SxHorizontalMobileImageList::buildStripButton()
{
    if (listButton != nullptr)
        return;

    addPicture (*this, {}, "shadow-image-list", "2, 2, left + parent.width - 4, top + parent.height - 4");
    addListButton();
    addPicture (*this, "TempImageComp", "ImageListBorder", "0, 0, left + parent.width, top + parent.height");
}

void SxHorizontalMobileImageList::buildStripPanel()
{
    panel.deleteAndZero();
    panel = new ImageListModalContainer (*this);
    panel->setSize (findMainComponent (*this)->getWidth(), panelHeight + (rowCount - 1) * rowHeight);
    panel->addKeyListener (this); // for Escape
    panel->setWantsKeyboardFocus (true);

    addBand (*panel, "ui_rpanel-top", "0, 0, left + parent.width, top + 27");
    addBand (*panel, "ui_bpanel", "0, 27, left + parent.width, top + parent.height - 27 - 27");
    addBand (*panel, "ui_rpanel-bottom", "0, parent.height - 27, left + parent.width, top + 27");
    addGround (*panel, {}, 32, "3, 27, left+parent.width - 6, top + parent.height - 5");
    addTitle (*panel, title, "0, 3, left + parent.width-5, top + 23");
    panel->addAndMakeVisible (scroller);
    setRelativeBounds (*scroller, "3, 27, left+parent.width - 6, top + parent.height - 27 - 5");

    const auto picture = getInterfaceImage ("butn_blu-dialog-r");
    cancelButton = new SxImageButton (cancelName);
    cancelButton->setImages (false, true, false, picture, 1.0f, {}, picture, 1.0f, {},
                             getInterfaceImage ("butn_blu-dialog-r-down"), 1.0f, {});
    cancelButton->addListener (this);
    panel->addAndMakeVisible (cancelButton);
    setRelativeBounds (*cancelButton, "parent.width - 76, 2, left + 70, top + 23");
    addButtonCaption (*cancelButton, "Close");
}

void SxHorizontalMobileImageList::buildStrip (bool skipItems)
{
    itemSize = jmax (1, (scroller->getHeight() - firstTop) / rowCount - gap);

    const int step = itemSize + gap;
    const int columns = jmax (1, (itemCount + rowCount - 1) / rowCount);
    auto* grid = new SxComponent ("insideComponent");

    for (int i = 0; i < itemCount && ! skipItems; ++i)
    {
        auto* button = new SxImageButton (String (i));
        setPicture (*button, true, drawItem (i), 1.0f, 0.7f, 0.7f);
        button->setBounds (gap + i % columns * step, firstTop + i / columns * step, itemSize + shadow,
                           itemSize + shadow);
        button->setTitle (itemNames[i]);
        button->addListener (this);
        grid->addAndMakeVisible (button);
        itemButtons.push_back (button);

        if (i == 0)
            addSelectionFrame (*grid, button->getBounds().withSize (itemSize, itemSize));
    }

    grid->setSize (columns * step + gap, firstTop + rowCount * step);
    grid->addMouseListener (scroller, true);
    scroller->setScrollBarsShown (false, true);
    scroller->setScrollBarThickness (10);
    scroller->setViewedComponent (grid, true);
    savedViewPosition = {};
}

// Shadow, picture and number as one image, which scrolls faster than three components.
Image SxHorizontalMobileImageList::drawItem (int index)
{
    SxComponent container ("ThumbContainer");
    container.setSize (itemSize + shadow, itemSize + shadow);
    addPicture (container, {}, "shadow-preset")->setBounds (container.getLocalBounds());

    const int inset = insetButtons ? 4 : 0;
    auto* picture = new SxImageButton();
    setPicture (*picture, true, getItemImage (index), 1.0f, 1.0f, 1.0f);
    picture->setBounds (inset, inset, itemSize, itemSize);
    container.addAndMakeVisible (picture);

    if (showNumbers)
        addNumber (*picture, index);

    return container.createComponentSnapshot (container.getLocalBounds(), true, 2.0f);
}

void SxHorizontalMobileImageList::openStrip()
{
    if (rebuildOnOpen)
        buildItemButtons (false);

    if (panel == nullptr)
        return;

    auto* main = findMainComponent (*this);
    scroller->setViewPosition (savedViewPosition);
    main->addAndMakeVisible (panel);
    panel->setBounds (0, main->getHeight() - panel->getHeight() - 10, main->getWidth(), panel->getHeight());
    opened = true;

    if (auto* host = AppHost::getInstance())
    {
        panelIsModal = true;
        host->beginModalPanel (panel, 0);
    }
}

void SxHorizontalMobileImageList::closeAnimated()
{
    if (panel == nullptr || panel->getParentComponent() == nullptr)
        return;

    if (std::exchange (panelIsModal, false) && AppHost::getInstance() != nullptr)
        AppHost::getInstance()->endModalPanel (panel);

    panel->getParentComponent()->removeChildComponent (panel);
    opened = false;
}

void SxHorizontalMobileImageList::buttonClicked (Button* button)
{
    if (button == cancelButton)
        closeAnimated();
    else if (button == listButton && ! modal)
        openStrip();
    else
        GenericImageList::buttonClicked (button);
}
