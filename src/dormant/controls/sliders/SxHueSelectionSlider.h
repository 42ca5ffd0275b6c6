#pragma once

#include "dormant/controls/sliders/SliderRow.h"
#include "dormant/controls/sliders/SxHueSelectSliderLookAndFeel.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

/** A slider over the colour wheel; its value is the hue as a share of the full circle. */
class SxHueSelectionSlider : public SliderRow, public Button::Listener, public SxControlChangedCallback
{
public:
    SxHueSelectionSlider (const String& name, Component* popupParent, const String& caption);
    ~SxHueSelectionSlider() override;

    void buttonClicked (Button*) override;

    SxControlChangedCallback* controlOwner = nullptr; /**< told of buttons that it has registered the row with */

private:
    SxHueSelectSliderLookAndFeel look;
};
