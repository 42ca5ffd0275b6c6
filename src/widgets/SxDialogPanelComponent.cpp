#include "widgets/SxDialogPanelComponent.h"

#include "core/Resources.h"
#include "widgets/ColorComponent.h"
#include "widgets/HorizontalTileComponent.h"
#include "widgets/Palette.h"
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

void SxDialogPanelComponent::extendWell()
{
    auto* ground = new ColorComponent();
    ground->colour = Colour (Palette::well);
    addAndMakeVisible (ground);
    setRelativeBounds (*ground, "3, 27, left + parent.width - 6, top + parent.height - 27 - 5");
}
