#pragma once

#include "framework/core/toolkit.h"

/** A colour selector with a square for saturation and brightness, a hue strip, decimal channel sliders, a preview and,
    in subclasses, swatches. It sends its change message when a gesture ends. */
class SxColourSelectorBase : public Component, public ChangeBroadcaster, public Slider::Listener
{
public:
    /** Not the values of the toolkit's selector, which has one more in between. */
    enum Section
    {
        showAlphaChannel = 1,
        showColourAtTop = 2,
        showSliders = 4,
        showColourspace = 8
    };

    /** The flags are a sum of sections. The colour starts white. */
    SxColourSelectorBase (int flags, int edgeGap, int gapAroundColourSpace);
    ~SxColourSelectorBase() override;

    /** Opaque unless the alpha channel is shown. */
    Colour getCurrentColour() const;

    // Nothing happens, and nothing is sent, for the value that is there already. Values are kept within 0 to 1.
    void setCurrentColour (Colour, bool notify);
    void setHue (float hue, bool notify);
    void setSV (float saturation, float brightness, bool notify);

    void updateHSV();
    void updateSections (bool notify);

    virtual int getNumSwatches() const { return 0; }
    virtual Colour getSwatchColour (int index) const { return Colours::black; }
    virtual void setSwatchColour (int index, const Colour&) {}

    void paint (Graphics&) override;
    void resized() override;
    void sliderValueChanged (Slider*) override;
    void sliderDragEnded (Slider*) override { updateSections (true); }

    bool alwaysNotify = false; /**< sends the message at every change, also those that ask for none */

private:
    class ColourComponentSlider;
    class DragArea;
    class ColourSpaceView;
    class ColourSpaceMarker;
    class HueSelectorComp;
    class HueSelectorMarker;
    class SwatchComponent;

    bool shows (int section) const { return (flags & section) != 0; }
    void setHSV (float hue, float saturation, float brightness, bool notify);
    void layOutSwatches (int top);

    const int flags, edgeGap;
    Colour colour = Colours::white;
    float h = 0, s = 0, v = 0;                 // kept beside the colour, since grey and black do not tell them
    OwnedArray<ColourComponentSlider> sliders; // red, green, blue, alpha, or none
    std::unique_ptr<ColourSpaceView> colourSpace;
    std::unique_ptr<HueSelectorComp> hueSelector;
    OwnedArray<SwatchComponent> swatchComponents;
    Rectangle<int> previewArea;
};
