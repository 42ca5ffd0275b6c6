#include "dormant/controls/lists/SxColorPickerImageList.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/panels/SxPanelComponent.h"
#include "framework/widgets/panels/SxScroller.h"

SxColorPickerImageList::SxColorPickerImageList (const String&, const String& caption, SxRgbaPixel* colour,
                                                bool coversWindow, bool isModal, const String& bounds)
    : GenericImageList (coversWindow, isModal, bounds, false)
    , boundColour (colour)
    , colourCaption (caption)
{
}

void SxColorPickerImageList::buildItemButtons (bool)
{
    rebuildOnOpen = false;
    GenericImageList::buildItemButtons (false);

    auto* parent = modal ? static_cast<Component*> (modalContainer.get()) : panel.getComponent();

    if (colourPicker != nullptr || parent == nullptr)
        return;

    scroller->setPositioner (nullptr);
    setRelativeBounds (*scroller, modal        ? "0, 62, left + parent.width, top + parent.height - 76"
                                  : fullWindow ? "2, 70, left + parent.width - 0, parent.height - 71"
                                               : "2, 70, left + parent.width - 52, parent.height - 71");

    colourPicker = new SxLabelColorPicker ("colorPicker", colourCaption, boundColour, false, false);
    parent->addAndMakeVisible (colourPicker);
    setRelativeBounds (*colourPicker, modal || fullWindow ? "10, 35, left + parent.width-25, top + 35"
                                                          : "10, 35, left + parent.width-25 - 50, top + 35");
    colourPicker->updateComponent();
}

void SxColorPickerImageList::clearItemButtons()
{
    colourPicker = nullptr;
    GenericImageList::clearItemButtons();
}

void SxColorPickerImageList::buttonClicked (Button* button)
{
    const auto name = button->getName();

    if (name == closedName && colourPicker != nullptr)
        colourPicker->updateComponent();

    GenericImageList::buttonClicked (button);

    if (name == cancelName)
        triggerAsyncUpdate();
}

void SxColorPickerImageList::close()
{
    closeAnimated();
    reportAfterClosing();
}

void SxColorPickerImageList::controlChanged (Component* control)
{
    if (control != nullptr && control == callOutBox)
        triggerAsyncUpdate();

    GenericImageList::controlChanged (control);
}
