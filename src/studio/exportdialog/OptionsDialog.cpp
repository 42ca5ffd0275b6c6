#include "studio/exportdialog/OptionsDialog.h"

#include "framework/widgets/fields/KelvaneDimensionSlider.h"
#include "framework/widgets/tabs/SegmentController.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"

OptionsDialog::OptionsDialog (const String& name)
    : SxRoundedComponent (name, 4.5f, false, false, true, true)
{
    footerHeight = footerBand;
    setWantsKeyboardFocus (true);
}

void OptionsDialog::centreOverParent()
{
    if (const auto* parent = getParentComponent())
        setTopLeftPosition ((parent->getWidth() - getWidth()) / 2, jmax ((parent->getHeight() - getHeight()) / 2, 0));
}

bool OptionsDialog::keyPressed (const KeyPress& key)
{
    const auto modifiers = key.getModifiers();

    if (modifiers.isShiftDown() || modifiers.isCtrlDown() || modifiers.isAltDown())
        return false;

    if (key.isKeyCode (KeyPress::escapeKey))
        cancel();
    else if (key.isKeyCode (KeyPress::returnKey))
        accept();
    else
        return false;

    return true;
}

bool OptionsDialog::keyPressed (const KeyPress& key, Component*)
{
    return key.isKeyCode (KeyPress::returnKey) && keyPressed (key);
}

void OptionsDialog::setUpSegments (SxLabelSegmentController& row, int width, std::initializer_list<Segment> segments)
{
    for (const auto& segment : segments)
    {
        row.addSegments (segment.caption, 1);
        row.addSegmentTooltip (segment.tooltip);
    }

    row.setSize (width, 28);
    row.rebuildSegments();
    row.updateComponent();

    for (auto* button : row.segmentController->buttons)
        button->addKeyListener (this);
}

void OptionsDialog::setUpLabel (Label& label, const char* name, const String& text, Justification justification)
{
    label.setName (name);
    label.setText (text, dontSendNotification);
    label.setFont (Font (12.0f));
    label.setColour (Label::textColourId, Colours::white);
    label.setJustificationType (justification);
    label.setMinimumHorizontalScale (1.0f);
    label.setInterceptsMouseClicks (false, false);
}

void OptionsDialog::setUpSlider (KelvaneDimensionSlider& row, Range<double> range, double step, const char* suffix,
                                 double value, const char* tooltip)
{
    row.setPositioner (nullptr);
    row.slider->setRange (range, step);
    row.slider->setTextValueSuffix (suffix);
    row.slider->setValue (value, dontSendNotification);
    row.slider->setTooltip (tooltip);
}

void OptionsDialog::setUsable (Component& control, bool isUsable)
{
    control.setEnabled (isUsable);
    control.setAlpha (isUsable ? 1.0f : 0.45f);
}

int OptionsDialog::measureText (const Label& label, float width)
{
    AttributedString text;
    text.append (label.getText(), label.getFont());
    TextLayout layout;
    layout.createLayout (text, width);
    return (int) std::ceil (layout.getHeight());
}
