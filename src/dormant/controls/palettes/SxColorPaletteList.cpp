#include "dormant/controls/palettes/SxColorPaletteList.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/palettes/PaletteFiles.h"
#include "framework/core/Resources.h"
#include "framework/image/ImageDecoder.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/panels/SxPanelComponent.h"
#include "framework/widgets/panels/SxScroller.h"

namespace
{
enum TimerId
{
    slideIn = 50,
    deleteSelf = 200,
    rebuild = 300
};

const String closeName ("closeButton");

Component* findParent (AppHost& host)
{
    auto* column = host.getEffectControlPanel();
    return column != nullptr ? column : host.getMainComponent();
}
} // namespace

SxColorPaletteList::~SxColorPaletteList() { deleteAllChildren(); }

Array<File> SxColorPaletteList::findPaletteFiles() { return listPaletteFiles(); }
std::vector<SxRgbaPixel> SxColorPaletteList::readPaletteFile (const File& file) { return readPaletteColours (file); }

void SxColorPaletteList::loadPalettes()
{
    palettes.clear();

    for (const auto& file : findPaletteFiles())
        palettes.push_back ({ file, readPaletteFile (file) });
}

void SxColorPaletteList::showPaletteList (SxColorPaletteListCallback* callbackToUse)
{
    callback = callbackToUse;
    loadPalettes();

    auto* host = AppHost::getInstance();

    if (auto* parent = host != nullptr ? findParent (*host) : nullptr)
        addToRow (*parent, this, "parent.width, 0, left + parent.width, top + parent.height");

    auto* panel =
        addToRow (*this, new SxPanelComponent (false, true), "0, 0, left + parent.width, top + parent.height");
    panel->setTitle ("Color Palette Presets");
    panel->buildFrame();

    insidePanel = addToRow (*this, new SxComponent ("PanelInsideComponent"),
                            "0, 0, left + parent.width, top + parent.height - 33");
    buildPaletteButtons();

    addToRow (*this, new SxThreeImageButton (closeName, "Close", false),
              "(parent.width / 2) - (100 / 2), parent.height - 30, left + 100, top + 23")
        ->addListener (this);

    startTimer (slideIn, 100);

    if (host != nullptr)
        host->beginModalPanel (this, 0);
}

void SxColorPaletteList::buildPaletteButtons()
{
    constexpr int captionSpace = 15;

    setInterceptsMouseClicks (false, true);
    scroller = new SxScroller ("ImageListScroller");
    scroller->setComponentID ("scrollerComponent");
    addToRow (*insidePanel, scroller, "3, 27, left + parent.width - 6, top + parent.height - 27 - 5");

    const auto width = scroller->getWidth();
    const auto thumbSize = jmax (1, (width - 16) / 2 - 12);
    const auto gap = (width - 2 * thumbSize) / 3;
    const auto rowHeight = thumbSize + gap + captionSpace;

    auto* grid = new SxComponent ("insideComponent");
    Rectangle<int> area (gap, 10, thumbSize, thumbSize);

    for (int i = 0; i < (int) palettes.size(); ++i)
    {
        if (! getPalettePicture (palettes[(size_t) i].file).existsAsFile())
            continue;

        addPalette (*grid, i, area);
        grid->setSize (width, area.getY() + rowHeight);

        if (width < area.getRight() + gap + thumbSize)
            area.setPosition (gap, area.getY() + rowHeight);
        else
            area.translate (thumbSize + gap, 0);
    }

    grid->addMouseListener (scroller, true);
    scroller->dragScrollsHorizontally = false;
    scroller->setScrollBarsShown (true, false);
    scroller->setScrollBarThickness (10);
    scroller->setViewedComponent (grid, true);
    scroller->setViewPosition (0, savedScrollY);
}

void SxColorPaletteList::addPalette (Component& grid, int index, Rectangle<int> area)
{
    const auto& file = palettes[(size_t) index].file;
    const auto addButton = [&] (Component& parent, Rectangle<int> bounds)
    {
        auto* button = new SxImageButton (String (index));
        button->setBounds (bounds);
        button->addListener (this);
        parent.addAndMakeVisible (button);
        return button;
    };

    addPicture (grid, {}, "shadow-preset")->setBounds (area.withSize (area.getWidth() + 8, area.getHeight() + 8));

    auto* picture = addButton (grid, area);
    setPicture (*picture, true, decodeImage (getPalettePicture (file)), 1.0f, 0.7f, 0.7f);
    picture->setBufferedToImage (true);
    pictureButtons.push_back (picture);

    auto* cross = addButton (*picture, { 23, 23 });
    setPicture (*cross, true, getInterfaceImage ("butn_close"), 0.8f, 0.9f, 1.0f);
    deleteButtons.push_back (cross);

    auto* caption =
        addRowCaption (grid, "textLabel", file.getFileNameWithoutExtension(), "0, 0, 0, 0", Justification::centred);
    caption->setBounds (area.getX(), area.getBottom() + 5, area.getWidth(), 12);
    caption->setMinimumHorizontalScale (0.65f);
}

void SxColorPaletteList::buttonClicked (Button* button)
{
    if (button->getName() == closeName)
    {
        close();
        return;
    }

    const auto index = button->getName().getIntValue();

    if (closing || scroller->dragged || ! isPositiveAndBelow (index, palettes.size()))
        return;

    if (std::find (deleteButtons.begin(), deleteButtons.end(), button) != deleteButtons.end())
    {
        deletePalette (index);
        return;
    }

    const SafePointer<Component> self (this);
    const auto& chosen = palettes[(size_t) index];

    if (callback != nullptr)
        callback->colorPaletteSelected (chosen.file.getFileNameWithoutExtension(), chosen.colours);

    if (self != nullptr)
        close();
}

void SxColorPaletteList::deletePalette (int index)
{
    if (! isPositiveAndBelow (index, palettes.size()))
        return;

    const auto& file = palettes[(size_t) index].file;

    if (file.deleteFile() && getPalettePicture (file).deleteFile())
        startTimer (rebuild, 300);
}

void SxColorPaletteList::refreshAfterDelete()
{
    if (insidePanel == nullptr)
        return;

    savedScrollY = scroller->getViewPositionY();
    insidePanel->deleteAllChildren();
    pictureButtons.clear();
    deleteButtons.clear();
    loadPalettes();
    buildPaletteButtons();
}

void SxColorPaletteList::slideTo (int x, int milliseconds)
{
    animator.animateComponent (this, getLocalBounds().withX (x), 1.0f, milliseconds, false, 0.5, 0.5, easeEnter);
}

void SxColorPaletteList::close()
{
    if (std::exchange (closing, true))
        return;

    stopTimer (slideIn);
    slideTo (getWidth() + 1, 500);
    startTimer (deleteSelf, 400);

    if (auto* host = AppHost::getInstance())
        host->endModalPanel (this);
}

void SxColorPaletteList::timerCallback (int timerID)
{
    stopTimer (timerID);

    if (timerID == slideIn)
        slideTo (0, 300);
    else if (timerID == rebuild)
        refreshAfterDelete();
    else if (timerID == deleteSelf)
        delete this;
}
