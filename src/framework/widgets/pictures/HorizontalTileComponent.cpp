#include "framework/widgets/pictures/HorizontalTileComponent.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/looks/ThreeSlices.h"

void HorizontalTileComponent::paint (Graphics& g) { drawThreeSlices (g, left, middle, right, getLocalBounds()); }

void addBand (Component& parent, const String& pictures, const String& bounds)
{
    auto* band = new HorizontalTileComponent();
    band->left = getInterfaceImage (pictures + "-left");
    band->middle = getInterfaceImage (pictures + "-center");
    band->right = getInterfaceImage (pictures + "-right");
    parent.addAndMakeVisible (band);
    setRelativeBounds (*band, bounds);
}
