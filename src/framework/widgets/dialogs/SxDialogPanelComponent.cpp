#include "framework/widgets/dialogs/SxDialogPanelComponent.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/colour/ColorComponent.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/pictures/HorizontalTileComponent.h"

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
