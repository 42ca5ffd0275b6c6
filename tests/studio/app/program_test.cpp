#include "Product.h"

#include "support/TestProgram.h"

// Its names clash with the toolkit's.
namespace x11
{
#include <X11/Xlib.h>
#include <X11/Xutil.h>
}
#undef KeyPress

// The program itself, started as a user starts it.

namespace
{
TestProgram start (const File& project)
{
    StringArray arguments { KELVANE_PROGRAM, project.getFullPathName() };
    arguments.removeEmptyStrings();
    return TestProgram (arguments);
}

bool waitFor (const std::function<bool()>& condition)
{
    for (int i = 0; i < 1200 && ! condition(); ++i)
        Thread::sleep (50);

    return condition();
}

/** As the window manager does for the close button; false while no window has that title. */
bool closeWindow (const String& title)
{
    using namespace x11;
    auto* display = XOpenDisplay (nullptr);
    const auto atom = [=] (const char* name) { return XInternAtom (display, name, false); };
    Atom type;
    int format;
    unsigned long count = 0, rest;
    unsigned char* list = nullptr;
    XGetWindowProperty (display, XDefaultRootWindow (display), atom ("_NET_CLIENT_LIST"), 0, 100, false,
                        atom ("WINDOW"), &type, &format, &count, &rest, &list);
    bool found = false;

    for (unsigned long i = 0; i < count; ++i)
    {
        const auto window = reinterpret_cast<x11::Window*> (list)[i];
        XTextProperty name {};

        if (XGetWMName (display, window, &name) && title == (const char*) name.value)
        {
            XEvent event {};
            event.xclient = { ClientMessage, 0, true, display, window, atom ("WM_PROTOCOLS"), 32 };
            event.xclient.data.l[0] = (long) atom ("WM_DELETE_WINDOW");
            found = XSendEvent (display, window, false, 0, &event) != 0;
        }

        XFree (name.value);
    }

    XFree (list);
    XCloseDisplay (display);
    return found;
}

/** Programs that are started have an empty home of their own. */
struct StartedProduct : Product
{
    ~StartedProduct() override { unsetenv ("XDG_RUNTIME_DIR"); }

    void moveToEmptyHome() const
    {
        home.createDirectory();
        setenv ("HOME", home.getFullPathName().toRawUTF8(), 1);
        setenv ("XDG_RUNTIME_DIR", home.getFullPathName().toRawUTF8(), 1);
    }

    const File home = folder.getChildFile ("home");
    const File settings = home.getChildFile (".config/Tamso Kelvane Studio/Tamso Kelvane Studio.settings");
};
}

TEST_F (StartedProduct, endsCleanlyByItsCloseButton)
{
    const auto project = folder.getChildFile ("first one.tkv");
    newProject();
    addDesignSheet (Colours::red);
    app->saveProjectInWindow (project);
    window->setName ("The test's own");
    moveToEmptyHome();
    const auto name = app->getProductDisplayName();

    // The first start shows the welcome page; the second has what the first has left.
    for (auto& [file, title] : { std::pair (File(), name), { project, name + " - first one.tkv" } })
    {
        auto program = start (file);
        bool wasShown = false;

        // Again and again, as it does not listen while it is busy.
        const auto close = [&, &title = title]
        {
            wasShown = closeWindow (title) || wasShown;
            return ! program.isRunning();
        };

        ASSERT_TRUE (waitFor (close) && wasShown) << title;
        EXPECT_EQ (program.waitForEnd(), 0) << title;
        EXPECT_TRUE (settings.existsAsFile());
    }
}

TEST_F (StartedProduct, laterStartsHandTheirFileOver)
{
    newProject();
    const auto first = folder.getChildFile ("first one.tkv"), second = folder.getChildFile ("second.tkv");
    app->saveProjectInWindow (first);
    app->saveProjectInWindow (second);

    moveToEmptyHome();

    const auto isOpen = [&] (const File& project)
    { return settings.loadFileAsString().contains ("\"" + project.getFullPathName() + "\""); };

    auto running = start (first);
    EXPECT_TRUE (waitFor ([&] { return isOpen (first); }));

    EXPECT_EQ (start (second).waitForEnd(), 0);
    EXPECT_TRUE (waitFor ([&] { return isOpen (second); }));
    EXPECT_TRUE (running.isRunning());
}
