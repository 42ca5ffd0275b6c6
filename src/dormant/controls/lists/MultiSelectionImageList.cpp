#include "dormant/controls/lists/MultiSelectionImageList.h"

#include "framework/presets/PanelParts.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/panels/SxScroller.h"

MultiSelectionImageList::MultiSelectionImageList (const String&, bool coversWindow, bool isModal, const String& bounds)
    : GenericImageList (coversWindow, isModal, bounds, false)
{
    showSelectionFrame = false; // it stands around a single item
}

void MultiSelectionImageList::buildItemButtons (bool)
{
    GenericImageList::buildItemButtons (false);
    deleteAndZero (autoCloseCheckbox);

    while (frames.size() < itemButtons.size())
    {
        auto* item = itemButtons[frames.size()];
        frames.push_back (addPicture (*item->getParentComponent(), {}, "ImageListBorder"));
        frames.back()->setBounds (item->getBounds().expanded (3));
    }

    showSelection();
}

void MultiSelectionImageList::clearItemButtons()
{
    frames.clear();
    GenericImageList::clearItemButtons();
}

void MultiSelectionImageList::showSelection()
{
    for (size_t i = 0; i < frames.size(); ++i)
        frames[i]->setVisible (selectedNames.contains (itemNames[(int) i]));
}

void MultiSelectionImageList::buttonClicked (Button* button)
{
    const auto item = std::find (itemButtons.begin(), itemButtons.end(), button);

    if (item == itemButtons.end())
    {
        GenericImageList::buttonClicked (button);
    }
    else if (! scroller->dragged)
    {
        const auto name = itemNames[(int) (item - itemButtons.begin())];

        if (! selectedNames.addIfNotAlreadyThere (name))
            selectedNames.removeString (name);
    }

    showSelection(); // also when the list opens: its owner may have set the names
}
