#include "dormant/controls/colour/SxColourSelectorBase.h"

#include "dormant/controls/colour/ColourPainting.h"

namespace
{
constexpr int rowHeight = 22; // of sliders and swatches
constexpr int swatchesPerRow = 8;

void fillOverChecks (Graphics& g, Rectangle<int> area, float checkSide, Colour colour)
{
    g.fillCheckerBoard (area.toFloat(), checkSide, checkSide, Colour (0xFFDDDDDD).overlaidWith (colour),
                        Colours::white.overlaidWith (colour));
}
} // namespace

class SxColourSelectorBase::ColourComponentSlider : public Slider
{
public:
    explicit ColourComponentSlider (const String& name)
        : Slider (name)
    {
        setRange (0.0, 255.0, 1.0);
    }

    String getTextFromValue (double value) override { return String ((int) value); }
    double getValueFromText (const String& text) override
    {
        return (double) std::strtol (text.toRawUTF8(), nullptr, 10);
    }
};

class SxColourSelectorBase::ColourSpaceMarker : public Component
{
public:
    void paint (Graphics& g) override
    {
        g.setColour (Colour::greyLevel (0.1f));
        g.drawEllipse (getLocalBounds().toFloat().reduced (1.0f), 1.0f);
        g.setColour (Colour::greyLevel (0.9f));
        g.drawEllipse (getLocalBounds().toFloat().reduced (2.0f), 1.0f);
    }
};

class SxColourSelectorBase::HueSelectorMarker : public Component
{
public:
    void paint (Graphics& g) override
    {
        const auto width = (float) getWidth(), height = (float) getHeight();
        Path arrows;
        arrows.addTriangle (1.0f, 1.0f, width * 0.3f, height * 0.5f, 1.0f, height - 1.0f);
        arrows.addTriangle (width - 1.0f, 1.0f, width * 0.7f, height * 0.5f, width - 1.0f, height - 1.0f);
        drawHueMarker (g, arrows);
    }
};

/** A field of colours inside an edge, in which the user drags a marker. */
class SxColourSelectorBase::DragArea : public Component
{
public:
    DragArea (SxColourSelectorBase& selector, int edgeWidth, std::unique_ptr<Component> markerToShow)
        : owner (selector)
        , edge (edgeWidth)
        , marker (std::move (markerToShow))
    {
        marker->setInterceptsMouseClicks (false, false);
        addAndMakeVisible (*marker);
    }

    void mouseDown (const MouseEvent& event) override { mouseDrag (event); }
    void mouseUp (const MouseEvent&) override { owner.updateSections (true); }

protected:
    Rectangle<int> getField() const { return getLocalBounds().reduced (edge); }
    int getMarkerSize() const { return jmax (14, edge * 2); }

    /** 0 to 1 across the field. */
    Point<float> toShares (const MouseEvent& event) const
    {
        return { (float) (event.x - edge) / (float) jmax (1, getField().getWidth()),
                 (float) (event.y - edge) / (float) jmax (1, getField().getHeight()) };
    }

    SxColourSelectorBase& owner;
    const int edge;
    const std::unique_ptr<Component> marker;
};

class SxColourSelectorBase::ColourSpaceView : public DragArea
{
public:
    ColourSpaceView (SxColourSelectorBase& selector, int edgeWidth)
        : DragArea (selector, edgeWidth, std::make_unique<ColourSpaceMarker>())
    {
        setMouseCursor (MouseCursor::CrosshairCursor);
    }

    void update()
    {
        if (std::exchange (lastHue, owner.h) != owner.h)
        {
            picture = {};
            repaint();
        }

        marker->setBounds (Rectangle<int> (getMarkerSize(), getMarkerSize())
                               .withCentre (getField().getRelativePoint (owner.s, 1.0f - owner.v)));
    }

    void resized() override
    {
        picture = {};
        update();
    }

    void mouseDrag (const MouseEvent& event) override
    {
        owner.setSV (toShares (event).x, 1.0f - toShares (event).y, false);
    }

    void paint (Graphics& g) override
    {
        if (getField().isEmpty())
            return;

        if (picture.isNull())
            drawPicture (getField().getWidth(), getField().getHeight());

        g.drawImageAt (picture, edge, edge);
    }

private:
    void drawPicture (int width, int height)
    {
        picture = Image (Image::RGB, width, height, false);
        const Image::BitmapData pixels (picture, Image::BitmapData::writeOnly);

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                pixels.setPixelColour (
                    x, y, Colour (owner.h, (float) x / (float) width, 1.0f - (float) y / (float) height, 1.0f));
    }

    float lastHue = 0;
    Image picture; // for that hue; null until it is painted
};

class SxColourSelectorBase::HueSelectorComp : public DragArea
{
public:
    HueSelectorComp (SxColourSelectorBase& selector, int edgeWidth)
        : DragArea (selector, edgeWidth, std::make_unique<HueSelectorMarker>())
    {
    }

    void resized() override
    {
        marker->setBounds (
            Rectangle<int> (getWidth(), getMarkerSize()).withCentre (getField().getRelativePoint (0.5f, owner.h)));
    }

    void mouseDrag (const MouseEvent& event) override { owner.setHue (toShares (event).y, false); }

    void paint (Graphics& g) override
    {
        const auto strip = getField().toFloat();
        g.setGradientFill (makeHueGradient (strip.getTopLeft(), strip.getBottomLeft()));
        g.fillRect (strip);
    }
};

class SxColourSelectorBase::SwatchComponent : public Component
{
public:
    SwatchComponent (SxColourSelectorBase& selector, int swatchIndex)
        : owner (selector)
        , index (swatchIndex)
    {
    }

    void paint (Graphics& g) override { fillOverChecks (g, getLocalBounds(), 6.0f, owner.getSwatchColour (index)); }

    void mouseDown (const MouseEvent&) override
    {
        PopupMenu menu;
        menu.addItem (useSwatch, "Use this swatch as the current colour");
        menu.addSeparator();
        menu.addItem (setSwatch, "Set this swatch to the current colour");
        menu.showMenuAsync (PopupMenu::Options().withTargetComponent (this),
                            [self = SafePointer<SwatchComponent> (this)] (int item)
                            {
                                if (self != nullptr)
                                    self->itemChosen (item);
                            });
    }

private:
    enum
    {
        useSwatch = 1,
        setSwatch
    };

    void itemChosen (int item)
    {
        if (item == useSwatch)
        {
            owner.setCurrentColour (owner.getSwatchColour (index), false);
        }
        else if (item == setSwatch && owner.getSwatchColour (index) != owner.getCurrentColour())
        {
            owner.setSwatchColour (index, owner.getCurrentColour());
            repaint();
        }
    }

    SxColourSelectorBase& owner;
    const int index;
};

SxColourSelectorBase::SxColourSelectorBase (int sections, int gap, int gapAroundColourSpace)
    : flags (sections)
    , edgeGap (gap)
{
    updateHSV();

    if (shows (showSliders))
    {
        for (auto* name : { "red", "green", "blue", "alpha" })
        {
            addAndMakeVisible (sliders.add (new ColourComponentSlider (name)));
            sliders.getLast()->addListener (this);
        }

        sliders.getLast()->setVisible (shows (showAlphaChannel));
    }

    if (shows (showColourspace))
    {
        colourSpace = std::make_unique<ColourSpaceView> (*this, gapAroundColourSpace);
        hueSelector = std::make_unique<HueSelectorComp> (*this, gapAroundColourSpace);
        addAndMakeVisible (*colourSpace);
        addAndMakeVisible (*hueSelector);
    }

    updateSections (false);
}

SxColourSelectorBase::~SxColourSelectorBase() { removeAllChangeListeners(); }

Colour SxColourSelectorBase::getCurrentColour() const
{
    return shows (showAlphaChannel) ? colour : colour.withAlpha (1.0f);
}

void SxColourSelectorBase::setCurrentColour (Colour newColour, bool notify)
{
    if (newColour == colour)
        return;

    colour = shows (showAlphaChannel) ? newColour : newColour.withAlpha (1.0f);
    updateHSV();
    updateSections (notify);
}

void SxColourSelectorBase::setHue (float hue, bool notify) { setHSV (jlimit (0.0f, 1.0f, hue), s, v, notify); }

void SxColourSelectorBase::setSV (float saturation, float brightness, bool notify)
{
    setHSV (h, jlimit (0.0f, 1.0f, saturation), jlimit (0.0f, 1.0f, brightness), notify);
}

void SxColourSelectorBase::setHSV (float hue, float saturation, float brightness, bool notify)
{
    if (hue == h && saturation == s && brightness == v)
        return;

    h = hue;
    s = saturation;
    v = brightness;
    colour = Colour (h, s, v, colour.getAlpha());
    updateSections (notify);
}

void SxColourSelectorBase::updateHSV() { colour.getHSB (h, s, v); }

void SxColourSelectorBase::updateSections (bool notify)
{
    const uint8 channels[] = { colour.getRed(), colour.getGreen(), colour.getBlue(), colour.getAlpha() };

    for (int i = 0; i < sliders.size(); ++i)
        sliders[i]->setValue (channels[i], dontSendNotification);

    if (colourSpace != nullptr)
    {
        colourSpace->update();
        hueSelector->resized();
    }

    if (shows (showColourAtTop))
        repaint (previewArea);

    if (notify || alwaysNotify)
        sendChangeMessage();
}

void SxColourSelectorBase::sliderValueChanged (Slider*)
{
    const auto channel = [this] (int index) { return (uint8) sliders[index]->getValue(); };
    setCurrentColour (Colour (channel (0), channel (1), channel (2), channel (3)), false);
}

void SxColourSelectorBase::paint (Graphics& g)
{
    g.fillAll (Colour (52, 52, 52));

    if (shows (showColourAtTop) && ! previewArea.isEmpty())
        fillOverChecks (g, previewArea, 10.0f, getCurrentColour());

    g.setColour (findColour (ColourSelector::labelTextColourId));
    g.setFont (11.0f);

    for (auto* slider : sliders)
        if (slider->isVisible())
            g.drawText (slider->getName() + ":", 0, slider->getY(), slider->getX() - 8, slider->getHeight(),
                        Justification::centredRight, false);
}

void SxColourSelectorBase::resized()
{
    const auto sliderCount = shows (showAlphaChannel) ? 4 : 3;
    const auto swatchRows = (getNumSwatches() + swatchesPerRow - 1) / swatchesPerRow;
    const auto swatchSpace = swatchRows > 0 ? rowHeight * swatchRows + edgeGap : 0;
    const auto sliderSpace =
        sliders.isEmpty() ? 0 : jmin (proportionOfHeight (0.3f), rowHeight * sliderCount + edgeGap);
    auto y = shows (showColourAtTop) ? jmin (proportionOfHeight (0.2f), 30 + 2 * edgeGap) : edgeGap;

    previewArea = { edgeGap, edgeGap, getWidth() - 2 * edgeGap, y - 2 * edgeGap };

    if (colourSpace != nullptr)
    {
        colourSpace->setBounds (35, 0, 153, 158);
        hueSelector->setBounds (getWidth() - 40, 0, 40, colourSpace->getHeight());
        previewArea = { 0, 7, 30, colourSpace->getHeight() - 14 };
        y = getHeight() - edgeGap - sliderSpace - swatchSpace;
    }

    const auto sliderHeight = jmax (4, sliderSpace / sliderCount);

    for (int i = 0; i < jmin (sliders.size(), sliderCount); ++i, y += sliderHeight)
        sliders[i]->setBounds (proportionOfWidth (0.2f), y, proportionOfWidth (0.72f), sliderHeight - 2);

    layOutSwatches (y + edgeGap);
}

void SxColourSelectorBase::layOutSwatches (int top)
{
    constexpr int margin = 8;
    const auto count = getNumSwatches();
    const auto width = (getWidth() - 2 * margin) / swatchesPerRow;

    if (swatchComponents.size() != count)
    {
        swatchComponents.clear();

        for (int i = 0; i < count; ++i)
            addAndMakeVisible (swatchComponents.add (new SwatchComponent (*this, i)));
    }

    for (int i = 0; i < count; ++i)
        swatchComponents[i]->setBounds (
            Rectangle<int> (margin + i % swatchesPerRow * width, top + i / swatchesPerRow * rowHeight, width, rowHeight)
                .reduced (2));
}
