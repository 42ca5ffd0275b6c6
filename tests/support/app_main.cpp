#include "framework/core/toolkit.h"

#include <csignal>
#include <gtest/gtest.h>

// Runs the tests inside a real application, on the message thread. A test lets events through with
// MessageManager::getInstance()->runDispatchLoopUntil (ms).
class TestApplication : public JUCEApplication
{
public:
    const String getApplicationName() override { return "KelvaneStudioTests"; }
    const String getApplicationVersion() override { return "1"; }
    bool moreThanOneInstanceAllowed() override { return true; }

    void initialise (const String&) override
    {
        // not from a posted message: the event loop can miss the request to quit after a test let events through in one
        setApplicationReturnValue (RUN_ALL_TESTS());
        quit();
    }

    void shutdown() override {}
};

static JUCEApplicationBase* createTestApplication() { return new TestApplication(); }

int main (int argc, char** argv)
{
    std::signal (SIGPIPE, SIG_IGN);
    testing::InitGoogleTest (&argc, argv);
    JUCEApplicationBase::createInstance = &createTestApplication;
    return JUCEApplicationBase::main (argc, (const char**) argv);
}
