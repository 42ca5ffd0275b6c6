#include "Product.h"

// The program itself, started as a user starts it.

namespace
{
struct Program
{
    explicit Program (const File& project)
    {
        EXPECT_TRUE (process.start (StringArray { KELVANE_PROGRAM, project.getFullPathName() }));
    }

    ~Program() { process.kill(); }

    ChildProcess process;
};

bool waitFor (const std::function<bool()>& condition)
{
    for (int i = 0; i < 1200 && ! condition(); ++i)
        Thread::sleep (50);

    return condition();
}
}

TEST_F (Product, laterStartsHandTheirFileOver)
{
    newProject();
    const auto first = folder.getChildFile ("first one.tkv"), second = folder.getChildFile ("second.tkv");
    app->saveProjectInWindow (first);
    app->saveProjectInWindow (second);

    // Where the program keeps its settings; this test's own product has another home from now on.
    const auto home = folder.getChildFile ("home");
    home.createDirectory();
    setenv ("HOME", home.getFullPathName().toRawUTF8(), 1);
    setenv ("XDG_RUNTIME_DIR", home.getFullPathName().toRawUTF8(), 1);

    const auto settings = home.getChildFile (".config/Tamso Kelvane Studio/Tamso Kelvane Studio.settings");
    const auto isOpen = [&] (const File& project)
    { return settings.loadFileAsString().contains ("\"" + project.getFullPathName() + "\""); };

    Program running (first);
    EXPECT_TRUE (waitFor ([&] { return isOpen (first); }));

    Program later (second);
    EXPECT_TRUE (later.process.waitForProcessToFinish (60000));
    EXPECT_TRUE (waitFor ([&] { return isOpen (second); }));
    EXPECT_TRUE (running.process.isRunning());
    unsetenv ("XDG_RUNTIME_DIR");
}
