#include "dormant/shading/superpixels/SxColorRegion.h"

void SxColorRegion::absorb (SxColorRegion& other)
{
    const auto take = [] (auto& own, auto& others)
    {
        own.insert (own.end(), others.begin(), others.end());
        others.clear();
    };

    take (pixels, other.pixels);
    take (extraValuesA, other.extraValuesA);
    take (extraValuesB, other.extraValuesB);
}

void SxColorRegion::pointBounds (int& x, int& y, int& width, int& height, const Positions& positions)
{
    juce::Rectangle<int> box;

    for (auto position : positions)
        box = box.getUnion (juce::Rectangle (1, 1) + unpack (position));

    x = box.getX();
    y = box.getY();
    width = box.getWidth();
    height = box.getHeight();
}
