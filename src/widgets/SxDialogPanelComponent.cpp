#include "widgets/SxDialogPanelComponent.h"

#include "core/Resources.h"
#include "widgets/HorizontalTileComponent.h"
#include "widgets/RelativeBounds.h"

SxDialogPanelComponent::SxDialogPanelComponent()
    : SxPanelComponent (false, false)
{
}

void SxDialogPanelComponent::addDialogDecoration()
{
    auto* band = new HorizontalTileComponent();
    band->left = band->middle = band->right = getInterfaceImage ("ui_inset-rpanel-center");
    addAndMakeVisible (band);
    setRelativeBounds (*band, "0, 0, left+parent.width, top+27");
}
