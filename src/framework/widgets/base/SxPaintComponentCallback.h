#pragma once

namespace juce
{
class Graphics;
}

class SxPaintComponent;

/** Draws an SxPaintComponent, in the component's own coordinates. */
class SxPaintComponentCallback
{
public:
    virtual ~SxPaintComponentCallback() = default;
    virtual void paintComponent (SxPaintComponent* component, juce::Graphics& g) = 0;
};
