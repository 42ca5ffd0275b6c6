#include "TestFrame.h"

#include "framework/appframe/application/GenericApplication.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/PresetManager.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/dialogs/SxNamingDialog.h"
#include "framework/widgets/pictures/SxActivityContainer.h"

// The smallest program on the frame. It writes what it does into the file named by FRAME_LOG, one line each, and ends
// when it is given "quit.test". With FRAME_PLAIN set it has no layer stack. Later starts can play the user: see act.

namespace
{
void log (const String& line) { File (SystemStats::getEnvironmentVariable ("FRAME_LOG", {})).appendText (line + "\n"); }

struct LoggingComponent : public TestComponent
{
    bool isLayeredFrame() const override { return std::getenv ("FRAME_PLAIN") == nullptr; }

    void startUp() override
    {
        TestComponent::startUp();

        if (! oneShot)
            log ("started");
    }

    void openProjectWithPrompt (const File& file) override
    {
        if (file.getFileName() == "quit.test")
            JUCEApplicationBase::quit();
        else
            log (file.getFullPathName());
    }

    void openImage (const File& file, bool) override { openProjectWithPrompt (file); }

    bool isMachineAtWork() const override { return job != nullptr; }

    void nameEntered (String name, SxNamingDialog* dialog) override
    {
        dialog != nullptr ? log ("named") : TestComponent::nameEntered (name, dialog);
    }

    std::unique_ptr<Component> job;
};

/** What it shows may come after the action that caused it. */
struct LoggingDialogs : public TestDialogs
{
    void showMessage (MessageBoxIconType, const String& title, const String&) override { log ("warning: " + title); }

    void ask (const String& title, const String& text, bool withNo, std::function<void (int)> answered) override
    {
        log (title);
        TestDialogs::ask (title, text, withNo, answered);
    }

    void chooseFile (const String& title, const File& start, const String& patterns, bool save,
                     std::function<void (File)> chosen) override
    {
        log (title);
        TestDialogs::chooseFile (title, start, patterns, save, chosen);
    }
};

struct Application : public GenericApplication
{
    const String getApplicationName() override { return "Frame Test"; }

    GenericAppComponent* getMainComponent() override
    {
        if (component == nullptr)
            component = new LoggingComponent();

        return component;
    }

    void anotherInstanceStarted (const String& text) override
    {
        if (text.startsWith ("--"))
            act (text.substring (2));
        else
            GenericApplication::anotherInstanceStarted (text);
    }

    void act (const String& action)
    {
        auto answering = std::make_unique<LoggingDialogs>();
        auto* dialogs = answering.get();
        AppDialogs::replace (std::move (answering));

        if (action == "edit")
        {
            component->originalImage = makeRef<SxImageRgbaBytes> (40, 30);
            component->prepareWorkingImage();
            component->getUserSettings()->setValue ("freshProject", false);
        }
        else if (action == "beginJob")
        {
            component->job = std::make_unique<SxActivityContainer>();
            component->addAndMakeVisible (*component->job);
            component->beginModalPanel (component->job.get());
        }
        else if (action == "endJob")
        {
            component->endModalPanel (component->job.get());
            component->job = nullptr;
        }
        else if (action == "enterName")
        {
            (new SxNamingDialog ("name", component, "Save Preset"))->keyPressed (KeyPress (KeyPress::returnKey));
        }
        else if (action.startsWith ("open"))
        {
            openPanel (action.substring (4));
        }
        else if (action == "leaveDialog")
        {
            component->endModalPanel (panel.get());
            callout = nullptr;
            panel = nullptr;
        }
        else // "close", the number of the answer, and behind a colon what the chooser gives
        {
            dialogs->answer = action.substring (5).getIntValue();
            dialogs->file = action.fromFirstOccurrenceOf (":", false, false);
            getMainWindow()->closeButtonPressed();
        }

        log (action.upToFirstOccurrenceOf (":", false, false));
    }

    void openPanel (const String& kind)
    {
        panel = std::make_unique<Component>();

        if (kind == "Menu")
        {
            PopupMenu menu;
            menu.addItem ("Item", [] {});
            menu.showMenuAsync (PopupMenu::Options().withTargetComponent (component));
        }
        else if (kind == "Box")
        {
            AlertWindow::showMessageBoxAsync (MessageBoxIconType::InfoIcon, "Box", "Text");
        }
        else if (kind == "Presets")
        {
            component->nameEntered ("Preset", nullptr);
            component->presetManager->presetList->toggleEditMode();
        }
        else if (kind == "CallOut")
        {
            panel->setSize (50, 50);
            callout = std::make_unique<SxCallOutBox> (*panel, Rectangle<int> (9, 9), component, false);
            callout->beginModal();
        }
        else
        {
            component->addAndMakeVisible (*panel);
            component->beginModalPanel (panel.get());
        }
    }

    Component::SafePointer<LoggingComponent> component;
    std::unique_ptr<Component> panel;
    std::unique_ptr<SxCallOutBox> callout;
};

JUCEApplicationBase* create() { return new Application(); }
}

int main (int argc, char** argv)
{
    JUCEApplicationBase::createInstance = &create;
    return JUCEApplicationBase::main (argc, (const char**) argv);
}
