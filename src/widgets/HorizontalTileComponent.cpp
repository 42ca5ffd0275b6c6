#include "widgets/HorizontalTileComponent.h"

#include "widgets/ThreeSlices.h"

void HorizontalTileComponent::paint (Graphics& g) { drawThreeSlices (g, left, middle, right, getLocalBounds()); }
