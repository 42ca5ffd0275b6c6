#include "Stage.h"

#include "framework/widgets/fields/KelvaneDimensionSlider.h"
#include "framework/widgets/fields/SxComboBox.h"
#include "framework/widgets/fields/SxLabelSlider.h"
#include "framework/widgets/fields/SxLabelTwoSliders.h"
#include "framework/widgets/tabs/SegmentController.h"
#include "framework/widgets/tabs/SxLabelSegmentController.h"

#include <gtest/gtest.h>

namespace
{
struct Listener : SxControlChangedCallback, Slider::Listener, ComboBox::Listener
{
    void controlChanged (Component*) override { called(); }
    void sliderValueChanged (Slider*) override { called(); }
    void comboBoxChanged (ComboBox*) override { called(); }

    void called()
    {
        ++calls;

        if (then != nullptr)
            then();
    }

    int calls = 0;
    std::function<void()> then;
};

SxLabelSegmentController* makeSegments (int* model, int count)
{
    auto* row = new SxLabelSegmentController ("row", "Edge", model, false, false);
    row->addSegments ({}, count);
    row->rebuildSegments();
    return row;
}
}

TEST (Segments, numberThemselvesAndShareTheWidth)
{
    SegmentController row (1);
    row.setSize (100, 27);
    row.addSegments ({}, 2);
    row.addSegments ("Last", 1);
    row.rebuildButtons();
    EXPECT_EQ (row.buttons[0]->label.getText() + row.buttons[1]->label.getText(), "12");
    EXPECT_EQ (row.buttons[0]->getWidth(), 33);
    EXPECT_EQ (row.buttons[2]->getBounds(), Rectangle<int> (66, 0, 34, 27));

    row.setSelectedSegment (9);
    EXPECT_EQ (row.selectedIndex, 2);
    row.buttons[0]->setBounds (0, 0, 10, 27); // by the owner
    row.setSize (200, 27);
    EXPECT_EQ (row.buttons[0]->getWidth(), 10);
    EXPECT_EQ (row.buttons[2]->getWidth(), 68);
}

TEST (Segments, aChoiceByMouseOrKeyboardIsWrittenAndToldOnce)
{
    Stage stage;
    Listener listener;
    int model = 1;
    auto* row = stage.show (makeSegments (&model, 3), { 10, 10, 300, 47 });
    row->changeListener = &listener;
    row->updateComponent();
    auto& buttons = row->segmentController->buttons;
    EXPECT_TRUE (buttons[1]->getToggleState());

    stage.click (*buttons[1]);
    EXPECT_EQ (listener.calls, 0);

    stage.click (*buttons[2]);
    EXPECT_EQ (model, 2);
    EXPECT_EQ (listener.calls, 1);

    stage.pressKey (KeyPress (KeyPress::leftKey));
    EXPECT_EQ (model, 1);
    EXPECT_EQ (listener.calls, 2);

    row->segmentController->clearSelection();
    stage.click (*buttons[1]);
    EXPECT_EQ (listener.calls, 3);

    // An owner that builds its panel anew inside the call.
    listener.then = [row] { delete row; };
    stage.click (*buttons[0]);
    EXPECT_EQ (model, 0);
    runFor (200);
}

TEST (Sliders, textsOfPercentagesAndNumbers)
{
    struct
    {
        double minimum, maximum, value;
        const char *shown, *typed;
        double read;
    } const cases[] = {
        { 0.0, 1.0, 0.5, "50 %", "+ 75 %", 0.75 },
        { 0.0, 1.0, 0.25, "25 %", "none", 0.25 },
        { 0.0, 3.0, 2.6, "3 %", " 2", 2.0 },
        { 0.0, 2.5, 1.0, "100 %", "250 %", 2.5 },
        { -5.0, 30.0, -5.0, "-5 %", "-4 of 30", -4.0 },
    };

    for (auto& c : cases)
    {
        SxSliderBase slider ("slider");
        slider.setRange (c.minimum, c.maximum);
        slider.setTextValueSuffix (" %");
        slider.setValue (c.value);
        EXPECT_EQ (slider.getTextFromValue (c.value), c.shown);
        EXPECT_DOUBLE_EQ (slider.getValueFromText (c.typed), c.read) << c.typed;
    }
}

TEST (Sliders, ofLengthsReadTheUnitThatWasTyped)
{
    KelvaneDimensionSlider::ValueSlider slider ("slider");
    slider.setRange (1, 10, 0.1);
    slider.setTextValueSuffix (" mm");
    slider.setValue (3);

    for (auto [typed, read] : { std::pair ("4", 4.0), { "2,5 mm", 2.5 }, { "1/8 in", 3.175 }, { "3.0 4", 3.0 } })
        EXPECT_DOUBLE_EQ (slider.getValueFromText (typed), read) << typed;

    slider.setTextValueSuffix (" in");
    EXPECT_DOUBLE_EQ (slider.getValueFromText ("1 1/2"), 1.5);
}

TEST (Sliders, aTypedValueReachesTheModel)
{
    Stage stage;
    float model = 0.5f;
    auto* slider = stage.show (new SxSliderBase ("slider"), { 10, 10, 200, 24 });
    slider->setTextBoxStyle (Slider::TextBoxLeft, false, 44, 20);
    slider->setRange (0.0, 1.0, 0.01);
    slider->setModelValue (&model);
    slider->showTextBox();

    for (auto digit : { '7', '5' })
        stage.pressKey (KeyPress (digit, {}, (juce_wchar) digit));

    stage.pressKey (KeyPress (KeyPress::returnKey));
    EXPECT_TRUE (waitUntil ([&] { return model == 0.75f; }));
}

TEST (Sliders, twoClicksTakeTheNumberWithItsUnit)
{
    Stage stage;
    auto* row = stage.show (new KelvaneDimensionSlider ("row", "Thickness"), { 10, 10, 230, 44 });
    row->slider->setRange (0.5, 20.0, 0.1);
    row->slider->setTextValueSuffix (" mm");
    row->slider->setValue (3.0);
    stage.mouseTime = Time::currentTimeMillis();

    for (auto [pause, digit] : { std::pair (0, '4'), { 2000, '5' } })
    {
        auto* box = row->slider->getComponentAt (row->slider->getWidth() - 10, 12);

        for (int click = 0; click < 2; ++click)
        {
            stage.click (*box, { box->getWidth() * 2 / 3, 10 }); // on the unit
            *stage.mouseTime += pause;
        }

        stage.pressKey (KeyPress (digit, {}, (juce_wchar) digit));
        stage.pressKey (KeyPress (KeyPress::returnKey));
        EXPECT_TRUE (waitUntil ([&, typed = digit - '0'] { return row->slider->getValue() == typed; }))
            << row->slider->getValue();
        *stage.mouseTime += 2000;
    }
}

TEST (Sliders, aClickJustBesideTheNumberMovesNothing)
{
    Stage stage;
    auto* row = stage.show (new KelvaneDimensionSlider ("row", "Thickness"), { 10, 10, 230, 44 });
    auto& slider = *row->slider;
    slider.setRange (0.5, 10.0, 0.1);
    slider.setValue (3.0);

    for (auto y : { 0, slider.getHeight() - 1 })
    {
        auto* hit = row->getComponentAt (slider.getPosition() + Point<int> (slider.getWidth() - 30, y));
        stage.click (*hit, hit->getLocalPoint (&slider, Point<int> (slider.getWidth() - 30, y)));
        EXPECT_EQ (slider.getValue(), 3.0) << y;
    }

    stage.click (slider, { slider.getWidth() - 90, 0 }); // above the track's end
    EXPECT_GT (slider.getValue(), 9.0);
}

TEST (Sliders, aDragIsWrittenOnReleaseBeforeListenersAreTold)
{
    Stage stage;
    float model = 0.5f, seen = 0.0f;
    Listener listener;
    listener.then = [&] { seen = model; };
    auto* row = stage.show (new SxLabelSlider ("row", nullptr, "Size", false), { 10, 10, 230, 44 });
    row->setModelValue (&model);
    row->updateComponent();
    row->addSliderListener (&listener);

    const auto middle = row->slider->getLocalBounds().getCentre();
    stage.pressMouse (*row->slider, middle);
    stage.dragMouse (*row->slider, middle.translated (50, 0));
    EXPECT_EQ (model, 0.5f);
    EXPECT_EQ (listener.calls, 0);

    stage.releaseMouse (stage.main.getLocalPoint (row->slider, middle.translated (50, 0)));
    EXPECT_TRUE (waitUntil ([&] { return listener.calls > 0; }));
    EXPECT_GT (model, 0.6f);
    EXPECT_EQ (seen, model);
    EXPECT_EQ (listener.calls, 1);

    model = 0.1f;
    row->updateComponent();
    EXPECT_DOUBLE_EQ (row->slider->getValue(), 0.1);
    EXPECT_EQ (listener.calls, 1);

    row->slider->grabKeyboardFocus();
    stage.pressKey (KeyPress (KeyPress::rightKey));
    EXPECT_FLOAT_EQ (model, 0.11f);

    listener.then = [row] { delete row; };
    stage.pressKey (KeyPress (KeyPress::rightKey));
    runFor (50);
}

TEST (Sliders, theByteModelWinsAndIsCutOff)
{
    SxSliderBase slider ("slider");
    slider.setRange (0.0, 255.0);
    float number = 10.0f;
    uint8 byte = 20;
    slider.setModelValue (&byte);
    slider.setModelValue (&number);
    slider.updateFromModel();
    EXPECT_EQ (slider.getValue(), 20.0);

    slider.setValue (127.9, sendNotificationSync);
    EXPECT_EQ (byte, 127);
    EXPECT_FLOAT_EQ (number, 127.9f);
}

TEST (ComboBoxes, onlyTheFirstSelectionByCodeIsSilent)
{
    Stage stage;
    Listener listener;
    auto* box = stage.show (new SxComboBox ("box", 380, false), { 10, 10, 150, 22 });

    for (int i = 1; i <= 60; ++i)
        box->addItem ("Item " + String (i), i);

    box->addListener (&listener);
    box->setSelectedId (1, sendNotificationSync);
    EXPECT_EQ (listener.calls, 0);
    box->setSelectedId (2, sendNotificationSync);
    EXPECT_EQ (listener.calls, 1);
    EXPECT_EQ (box->getText(), "Item 2");

    // The user's first choice in a box without a selection is told.
    box->setSelectedId (0, dontSendNotification);
    stage.click (*box);
    ASSERT_TRUE (waitUntil ([] { return Component::getCurrentlyModalComponent() != nullptr; }));
    auto* menu = Component::getCurrentlyModalComponent();
    EXPECT_LE (menu->getHeight(), 380);
    EXPECT_GT (menu->getHeight(), 340);

    stage.pressKey (KeyPress (KeyPress::downKey));
    stage.pressKey (KeyPress (KeyPress::returnKey));
    EXPECT_TRUE (waitUntil ([&] { return listener.calls == 2; }));
    EXPECT_EQ (box->getSelectedId(), 1);

    // Deleted with its menu open.
    box->showPopup();
    runFor (50);
    delete box;
    EXPECT_TRUE (waitUntil ([] { return Component::getCurrentlyModalComponent() == nullptr; }));
}

TEST (ComboBoxes, keepWhatWasClickedWhenAnArrowKeyFollows)
{
    Stage stage;
    auto* box = stage.show (new SxComboBox ("box", 380, false), { 10, 10, 150, 22 });
    box->addItemList ({ "Cut", "Engrave" }, 1);
    box->setSelectedId (1, dontSendNotification);
    stage.chooseNext (*box);
    stage.pressKey (KeyPress (KeyPress::upKey));
    EXPECT_EQ (box->getText(), "Engrave");
}

TEST (Sliders, twoInARowHaveAModelEach)
{
    float width = 0.2f, height = 0.7f;
    Listener listener;
    SxLabelTwoSliders row ("size", nullptr, "Width", "Height");
    row.setModelValue (&width);
    row.setSecondModelValue (&height);
    row.addSliderListeners (&listener);
    row.updateComponent();
    EXPECT_NEAR (row.slider2->getValue() - row.slider->getValue(), 0.5, 1.0e-6);

    row.slider2->setValue (0.9, sendNotificationSync);
    EXPECT_EQ (std::tuple (width, height, listener.calls), std::tuple (0.2f, 0.9f, 1));

    row.setSliderEnabled (false);
    EXPECT_FALSE (row.slider->isEnabled() || row.slider2->isEnabled());
}
