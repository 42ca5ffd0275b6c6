#include "Product.h"

#include "framework/appframe/AppDialogs.h"
#include "framework/widgets/buttons/SxCheckbox.h"

namespace
{
class Keyboard : public Product
{
protected:
    static Component* getFocused() { return Component::getCurrentlyFocusedComponent(); }

    /** To the window that has the keyboard. */
    void press (int key, int modifiers = 0)
    {
        auto* modal = Component::getCurrentlyModalComponent();
        (modal != nullptr ? modal : window.get())->getPeer()->handleKeyPress (KeyPress (key, modifiers, 0));
        runMessages (5);
    }

    void click (const Component& control, Point<int> placeOnIt)
    {
        const auto place = window->getLocalPoint (&control, placeOnIt).toFloat();

        for (const int buttons : { 0, (int) ModifierKeys::leftButtonModifier, 0 })
            window->getPeer()->handleMouseEvent (MouseInputSource::InputSourceType::mouse, place, buttons,
                                                 MouseInputSource::defaultPressure,
                                                 MouseInputSource::defaultOrientation, Time::currentTimeMillis());
    }

    bool tabTo (Component& control)
    {
        for (int i = 0; i < 100 && ! control.hasKeyboardFocus (true); ++i)
            press (KeyPress::tabKey);

        return control.hasKeyboardFocus (true);
    }

    Component& waitForDialog()
    {
        EXPECT_TRUE (waitUntil (
            []
            {
                auto* modal = Component::getCurrentlyModalComponent();
                return modal != nullptr && modal->hasKeyboardFocus (true);
            }));
        runMessages();
        return *Component::getCurrentlyModalComponent();
    }

    Component& openExportDialog()
    {
        newProject();
        addDesignSheet (Colours::red);
        app->getCommandManager().invokeDirectly (exportProjectCommand, false);
        return waitForDialog();
    }

    /** Goes once round the dialog, in which every stop has to be in sight and marked, and leaves it with Escape. */
    void expectRoundTrip (Component& dialog, int fewestStops)
    {
        SCOPED_TRACE (dialog.getName());
        press (KeyPress::tabKey);
        const Component::SafePointer<Component> first (getFocused());
        int stops = 0;

        do
        {
            auto* stop = getFocused();
            ASSERT_TRUE (dialog.isParentOf (stop));
            SCOPED_TRACE (stop->getName());
            const auto middle = stop->getScreenBounds().getCentre();

            for (auto* around = stop; around != nullptr; around = around->getParentComponent())
                EXPECT_TRUE (around->getScreenBounds().contains (middle)) << around->getName();

            if (dynamic_cast<TextEditor*> (stop) == nullptr && dynamic_cast<Slider*> (stop) == nullptr)
                EXPECT_TRUE (findChild<Component> (*window, "focusRing").getScreenBounds().contains (middle));

            press (KeyPress::tabKey);
        } while (getFocused() != first && ++stops < 200);

        EXPECT_GE (stops + 1, fewestStops);
        EXPECT_LT (stops, 200);
        press (KeyPress::escapeKey);
        EXPECT_TRUE (waitUntil ([this] { return app->areMainControlsEnabled(); }));
    }
};
}

TEST_F (Keyboard, tabGoesRoundEveryDialog)
{
    expectRoundTrip (waitForDialog(), 11); // the welcome page
    expectRoundTrip (openExportDialog(), 10);

    app->addLayerRequested();
    expectRoundTrip (waitForDialog(), 30);

    findChild<Button> (*app, "kelvaneLaser").triggerClick();
    expectRoundTrip (waitForDialog(), 10);
}

TEST_F (Keyboard, theWelcomePageGetsAKeyboardThatArrivesLate)
{
    auto& page = waitForDialog();
    Component::unfocusAllComponents();
    window->getPeer()->handleFocusGain();
    EXPECT_TRUE (waitUntil ([&] { return page.hasKeyboardFocus (true); }));
}

TEST_F (Keyboard, whatIsTypedAfterAClickTakesThePlaceOfASize)
{
    auto& width = findChild<TextEditor> (waitForDialog(), "Canvas width");
    ASSERT_TRUE (tabTo (width)); // so that it has the caret already
    click (width, width.getLocalBounds().getCentre());
    press (KeyPress::backspaceKey);
    EXPECT_EQ (width.getText(), "");

    width.setText ("11.69", false);

    for (int i = 0; i < 2; ++i) // a double click
        click (width, { 12, width.getHeight() / 2 });

    press (KeyPress::backspaceKey);
    EXPECT_EQ (width.getText(), "");
}

TEST_F (Keyboard, theReturnKeyTakesASizeAfterTheChoiceOfItsUnit)
{
    auto& page = waitForDialog();
    auto& unit = findChild<ComboBox> (page, "Canvas units");
    const auto clickOn = [this] (auto& control) { click (control, control.getLocalBounds().getCentre()); };
    clickOn (findChild<Button> (page, "squareImageSizeButton")); // which keeps the return key for itself
    clickOn (unit);
    ASSERT_TRUE (waitUntil ([&] { return Component::getCurrentlyModalComponent() != &page; }));
    press (KeyPress::downKey);
    press (KeyPress::returnKey);
    ASSERT_TRUE (waitUntil ([&] { return unit.getText() == "Inches"; }));
    runMessages();
    press (KeyPress::returnKey);
    EXPECT_FALSE (app->isProjectWizardShowing());
    EXPECT_EQ (app->getPageWidthMM(), 250);
}

TEST_F (Keyboard, aPressBesideTheControlsOfAPanelGivesNoneOfThemTheKeys)
{
    press (KeyPress::escapeKey);
    newProject();

    for (auto* panel :
         { &findChild<Component> (*app, "layerControllerScroller"), &findChild<Component> (*app, "inspector") })
    {
        SCOPED_TRACE (panel->getName());
        click (*panel, panel->getLocalBounds().getBottomLeft().translated (3, -3));
        EXPECT_EQ (dynamic_cast<Button*> (getFocused()), nullptr) << getFocused()->getName();
        EXPECT_TRUE (app->hasKeyboardFocus (true));
    }
}

TEST_F (Keyboard, spacePressesWhatTabHasReached)
{
    press (KeyPress::escapeKey);
    auto& dialog = openExportDialog();
    auto& box = findChild<SxCheckbox> (dialog, "svgExportBox");
    ASSERT_TRUE (tabTo (box));
    press (KeyPress::spaceKey);
    EXPECT_TRUE (waitUntil ([&] { return box.isChecked(); }));

    // A button that is disabled while its work goes on leaves the focus with nobody.
    auto* reached = getFocused();
    Component::unfocusAllComponents();
    runMessages();
    press (KeyPress::tabKey);
    press (KeyPress::tabKey, ModifierKeys::shiftModifier);
    EXPECT_EQ (getFocused(), reached);

    ASSERT_TRUE (tabTo (findChild<Button> (dialog, "svgExportCancel")));
    press (KeyPress::spaceKey);
    EXPECT_TRUE (waitUntil ([this] { return app->areMainControlsEnabled(); }));
}

TEST_F (Keyboard, answersBoxesAndChoosers)
{
    press (KeyPress::escapeKey);
    AppDialogs real;
    std::optional<int> answer;
    real.ask ("Title", "Text", true, [&] (int button) { answer = button; });
    ASSERT_TRUE (tabTo (findChild<Button> (waitForDialog(), "No")));
    press (KeyPress::spaceKey);
    ASSERT_TRUE (waitUntil ([&] { return answer.has_value(); }));
    EXPECT_EQ (answer, 2);

    const auto file = folder.getChildFile ("a.tkv");
    file.create();
    std::optional<File> chosen;
    real.chooseFile ("Title", folder, "*.tkv", false, [&] (File result) { chosen = result; });
    ASSERT_TRUE (waitUntil ([] { return dynamic_cast<TextEditor*> (getFocused()) != nullptr; }));
    dynamic_cast<TextEditor*> (getFocused())->insertTextAtCaret ("a.tkv");
    press (KeyPress::returnKey);
    ASSERT_TRUE (waitUntil ([&] { return chosen.has_value(); }));
    EXPECT_EQ (chosen, file);
}
