#pragma once

#include "dormant/controls/fields/EditableNumberCallback.h"
#include "framework/widgets/fields/SxSlider.h"

class EditableNumber;
class SxLabel;

/** Caption, slider and a number that can be typed, on one line. The bound value follows every step; the one listener
    is told when a gesture ends. */
class SxLabelSliderPro : public SxSlider, public EditableNumberCallback, private KeyListener
{
public:
    SxLabelSliderPro (const String& name, Component* popupParent, const String& caption);
    ~SxLabelSliderPro() override;

    /** Takes the place of the one before. */
    virtual void setSliderListener (Slider::Listener* listener) { sliderListener = listener; }
    void addSliderListener (Slider::Listener* listener) override { setSliderListener (listener); }

    virtual void setValue (double value, NotificationType);

    /** Ranges that end at 1 or below are shown in percent. The slider is continuous afterwards. */
    virtual void setRange (double minimum, double maximum, double interval);

    /** The number field takes the whole parts of the two limits. */
    virtual void setNumberRange (double minimum, double maximum, bool percent);
    virtual void refreshNumber();

    void updateComponent() override;
    void mouseMove (const MouseEvent&) override { setHighlighted (true); }
    void mouseExit (const MouseEvent&) override { setHighlighted (false); }
    void sliderValueChanged (Slider*) override { refreshNumber(); }
    void sliderDragEnded (Slider*) override { tellListener(); }
    void numberReturnPressed (String text, int value) override;
    void numberFocusLost (String text, int value) override;
    using SxSlider::keyPressed;
    using SxSlider::keyStateChanged;

    SxLabel* captionLabel;     /**< child */
    EditableNumber* numberBox; /**< child */

private:
    bool keyPressed (const KeyPress&, Component*) override;
    using KeyListener::keyStateChanged;
    void setHighlighted (bool);
    void tellListener();

    bool percentMode = true;
    Slider::Listener* sliderListener = nullptr;
};
