#include "dormant/controls/lists/MultiSelectionImageList.h"

#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/panels/SxScroller.h"

MultiSelectionImageList::MultiSelectionImageList (const String&, bool coversWindow, bool isModal, const String& bounds)
    : GenericImageList (coversWindow, isModal, bounds, false)
{
}

void MultiSelectionImageList::buildItemButtons (bool)
{
    GenericImageList::buildItemButtons (false);
    deleteAndZero (autoCloseCheckbox);
}

void MultiSelectionImageList::buttonClicked (Button* button)
{
    const auto item = std::find (itemButtons.begin(), itemButtons.end(), button);

    if (item == itemButtons.end())
        return GenericImageList::buttonClicked (button);

    if (scroller->dragged)
        return;

    const auto name = itemNames[(int) (item - itemButtons.begin())];

    if (! selectedNames.addIfNotAlreadyThere (name))
        selectedNames.removeString (name);
}
