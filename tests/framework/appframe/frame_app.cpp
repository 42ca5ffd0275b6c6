#include "TestFrame.h"

#include "framework/appframe/application/GenericApplication.h"

// The smallest program on the frame. It writes what it does into the file named by FRAME_LOG, one line each, and ends
// when it is given "quit.test".

namespace
{
void log (const String& line) { File (SystemStats::getEnvironmentVariable ("FRAME_LOG", {})).appendText (line + "\n"); }

struct LoggingComponent : public TestComponent
{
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

    Component::SafePointer<LoggingComponent> component;
};

JUCEApplicationBase* create() { return new Application(); }
}

int main (int argc, char** argv)
{
    JUCEApplicationBase::createInstance = &create;
    return JUCEApplicationBase::main (argc, (const char**) argv);
}
