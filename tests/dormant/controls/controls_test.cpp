#include "framework/widgets/Stage.h"

#include "dormant/controls/fields/FilePropertyComponent.h"
#include "dormant/controls/fields/NonEditableNumber.h"
#include "dormant/controls/brushes/SxBrushImageSizeSlider.h"
#include "dormant/controls/brushes/SxBrushSizeLabelSlider.h"
#include "framework/widgets/dialogs/SxHorizontalCallOutBox.h"
#include "framework/widgets/fields/SxLabel.h"

#include <gtest/gtest.h>

TEST (EditableNumber, commitsWhatWasTypedAndClampsTheValue)
{
    struct Owner : EditableNumberCallback
    {
        void numberReturnPressed (String text, int value) override { reports.add (text + "=" + String (value)); }
        void numberFocusLost (String, int) override { ++focusLosses; }
        StringArray reports;
        int focusLosses = 0;
    };

    Stage stage;
    Owner owner;
    auto* field = stage.show (new EditableNumber ("7", &owner), { 20, 20, 50, 20 });

    for (const auto& [typed, value] : std::vector<std::pair<String, int>> {
             { "+50", 50 }, { "-", 0 }, { "1-2", 1 }, { "9999", 100 }, { "-999", -100 }, { "", 0 } })
    {
        stage.click (*field);
        ASSERT_TRUE (field->editor->isVisible());
        field->editor->setText (typed);
        stage.pressKey (KeyPress (KeyPress::returnKey));
        runFor (10);
        EXPECT_FALSE (field->editor->isVisible());
        EXPECT_EQ (field->label->getText(), typed);
        EXPECT_EQ (owner.reports[owner.reports.size() - 1], typed + "=" + String (value));
    }

    auto* fixed = stage.show (new NonEditableNumber ("7", &owner), { 20, 60, 50, 20 });
    stage.click (*fixed);
    EXPECT_FALSE (fixed->editor->isVisible());
}

TEST (BrushSizeSlider, showsTheBrushWhileItMovesAndASecondLonger)
{
    Stage stage;
    const auto countBoxes = [&]
    {
        int count = 0;

        for (auto* child : stage.main.getChildren())
            count += dynamic_cast<SxHorizontalCallOutBox*> (child) != nullptr ? 1 : 0;

        return count;
    };

    auto* plain = new SxBrushSizeLabelSlider ("brushSizeSlider", nullptr, "Brush Size", false);
    auto* strokes = new SxBrushImageSizeSlider ("strokes");
    strokes->setBrushSize (80);

    for (auto* row : { (SxBrushSizeSlider*) plain, (SxBrushSizeSlider*) strokes })
    {
        stage.show (row, { 300, 200, 200, 44 });
        row->slider->setRange (10, 200, 1);

        for (int value : { 40, 60 })
        {
            row->slider->setValue (value, sendNotificationSync);
            EXPECT_EQ (countBoxes(), 1);
        }

        ASSERT_TRUE (waitUntil ([&] { return countBoxes() == 0; }));

        row->slider->setValue (90, sendNotificationSync);
        EXPECT_EQ (countBoxes(), 1);
        delete row;
        EXPECT_EQ (countBoxes(), 0);
    }
}

TEST (FilePropertyComponent, showsTheDroppedFileFromItsFolder)
{
    Stage stage;
    Value value;
    auto* row = stage.show (new FilePropertyComponent (value, "Picture", File ("/pictures")), { 20, 20, 300, 25 });
    row->filesDropped ({ "/pictures/trees/oak.png", "/other.png" }, 5, 5);
    EXPECT_EQ (value.toString(), "trees/oak.png");
}
