#include "framework/widgets/looks/ThreeSlices.h"

void drawThreeSlices (Graphics& g, const Image& left, const Image& middle, const Image& right, Rectangle<int> area)
{
    const Graphics::ScopedSaveState state (g);
    g.setImageResamplingQuality (Graphics::mediumResamplingQuality);

    const auto draw = [&] (const Image& picture, Rectangle<int> place)
    {
        if (picture.isValid())
            g.drawImage (picture, place.toFloat());
    };

    draw (left, area.removeFromLeft (left.getWidth() / 2));
    draw (right, area.removeFromRight (right.getWidth() / 2));

    // Drawn wider than it shows, since a stretched picture fades at its ends.
    if (g.reduceClipRegion (area))
        draw (middle, area.expanded (area.getWidth(), 0));
}
