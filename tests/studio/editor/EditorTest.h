#pragma once

#include "framework/core/ProductFolder.h"
#include "studio/editor/Sheets.h"
#include "studio/editor/canvas/Canvas.h"
#include "support/TestDialogs.h"
#include "support/TestPack.h"
#include "framework/widgets/Stage.h"

#include <gtest/gtest.h>

/** The editor in a window, with a mouse whose places are millimetres of the sheet. */
class EditorTest : public testing::Test
{
protected:
    using Editor = KelvaneDesignEditor;

    EditorTest()
        : dialogs (TestDialogs::install())
        , editor (*stage.show (
              new Editor ([this] (auto& design, auto&) { applied.push_back (design); }, [this] { ++closed; }),
              { 0, 0, 1000, 660 }))
        , canvas (find<Editor::Canvas> ("designCanvas"))
    {
    }

    ~EditorTest() override
    {
        delete &editor;
        AppDialogs::replace (nullptr);
        folder.deleteRecursively();
    }

    void open (const KelvaneDesign& design)
    {
        editor.open (design, 0, {}, {}, nullptr, {}, {}, false);
        EXPECT_TRUE (waitForBuild());
    }

    template <class Type>
    Type& find (const String& name, Component* parent = nullptr)
    {
        for (auto* child : (parent != nullptr ? parent : &editor)->getChildren())
            if (auto* found = child->getName() == name ? dynamic_cast<Type*> (child) : findIn<Type> (name, *child))
                return *found;

        throw std::runtime_error ("no " + name.toStdString());
    }

    bool canApply() { return find<Button> ("designApply").isEnabled(); }
    bool waitForBuild()
    {
        return waitUntil ([this] { return canApply(); });
    }
    String getStatus() { return find<Label> ("designStatus").getText(); }

    Point<int> at (float xMM, float yMM) const
    {
        return canvas.getSheetArea().getRelativePoint (xMM / (float) sheetWidth, yMM / (float) sheetHeight).toInt();
    }

    void drag (Point<int> from, Point<int> to)
    {
        stage.pressMouse (canvas, from);
        stage.dragMouse (canvas, (from + to) / 2);
        stage.dragMouse (canvas, to);
        stage.releaseMouse (stage.main.getLocalPoint (&canvas, to));
    }

    /** With other buttons than the left one alone, or with keys held. */
    void drag (Point<int> from, Point<int> to, ModifierKeys held)
    {
        const ScopedValueSetter<ModifierKeys> keys (ModifierKeys::currentModifiers, held.withoutMouseButtons());
        stage.moveMouse (canvas, from);

        for (auto place : { from, (from + to) / 2, to })
            stage.sendMouse (canvas, place, held);

        stage.sendMouse (canvas, to, held.withoutMouseButtons());
    }

    void clickAt (float xMM, float yMM) { stage.click (canvas, at (xMM, yMM)); }
    void press (const KeyPress& key) { editor.keyPressed (key); }

    const std::vector<KelvaneDesignItem>& items() const { return editor.getDesign().items; }

    const File folder = makeProductFolder(); // with the user's shapes
    const TestPack pack { { { "Animals", { { "big_cat.svg", toBlock (squareSvg) } } },
                            { "Essentials", { { "box.svg", toBlock (squareSvg) } } } } };
    Stage stage { 1000, 660 };
    TestDialogs* dialogs;
    std::vector<KelvaneDesign> applied;
    int closed = 0;
    Editor& editor;
    Editor::Canvas& canvas;

private:
    static File makeProductFolder()
    {
        const auto place = File::createTempFile ("editor");
        place.createDirectory();
        setProductFolder (place);
        return place;
    }

    template <class Type>
    static Type* findIn (const String& name, Component& parent)
    {
        for (auto* child : parent.getChildren())
            if (auto* found = child->getName() == name ? dynamic_cast<Type*> (child) : findIn<Type> (name, *child))
                return found;

        return nullptr;
    }
};
