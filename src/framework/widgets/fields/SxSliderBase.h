#pragma once

#include "framework/core/toolkit.h"

/** A slider that writes every change by the user into a value of its owner.

    The bound value must outlive the slider. Ranges narrower than 3 are shown and typed as percentages.
*/
class SxSliderBase : public Slider
{
public:
    explicit SxSliderBase (const String& name);
    ~SxSliderBase() override;

    /** A byte value bound before stays bound. */
    void setModelValue (float* value);
    /** Unbinds a float value. */
    void setModelValue (uint8* value);

    /** Shows the bound value without telling anybody. */
    void updateFromModel();
    virtual void setSliderEnabled (bool);

    void valueChanged() override;
    double getValueFromText (const String&) override;
    String getTextFromValue (double) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    /** A click that misses the number at the right by a hair moves nothing. */
    bool hitTest (int x, int y) override;

    /** Whether the texts are a hundred times the value. */
    virtual bool showsPercentages() const;

    LookAndFeel* look; /**< not owned; the shared slider look */
    float* floatModel = nullptr;
    uint8* byteModel = nullptr;

private:
    void moveBubble();

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxSliderBase)
};
