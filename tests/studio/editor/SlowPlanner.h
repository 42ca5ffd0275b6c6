#pragma once

#include "framework/widgets/pictures/SxActivityContainer.h"

#include <cstdlib>

/** Holds up the strong planner, by way of its log, until a spinner has come up. */
class SlowPlanner : private Logger, private Timer
{
public:
    SlowPlanner()
    {
        setenv (logSwitch, "1", 1);
        setCurrentLogger (this);
        startTimer (10);
    }

    /** No build may be running. */
    ~SlowPlanner() override
    {
        setCurrentLogger (nullptr);
        unsetenv (logSwitch);
    }

    String spinnerText; // empty until it has come up

private:
    static constexpr auto logSwitch = "KELVANE_BRIDGE_DEBUG";

    void logMessage (const String&) override
    {
        if (! released.wait (20000))
            released.signal();
    }

    void timerCallback() override
    {
        if (auto* spinner = dynamic_cast<SxActivityContainer*> (Component::getCurrentlyModalComponent()))
        {
            for (auto* child : spinner->getChildren())
                if (auto* label = dynamic_cast<Label*> (child))
                    spinnerText = label->getText();

            released.signal();
        }
    }

    WaitableEvent released { true };
};
