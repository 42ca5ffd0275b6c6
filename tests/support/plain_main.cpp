#include "framework/core/toolkit.h"

#include <csignal>
#include <gtest/gtest.h>

// For tests that need the toolkit's message manager at most as an object, never a running loop.
int main (int argc, char** argv)
{
    std::signal (SIGPIPE, SIG_IGN);
    ScopedJuceInitialiser_GUI toolkit;
    testing::InitGoogleTest (&argc, argv);
    return RUN_ALL_TESTS();
}
