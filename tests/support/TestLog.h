#pragma once

#include "support/ScopedVariable.h"

/** While it lives, what is logged is kept; an environment variable may switch diagnostics on meanwhile. */
class TestLog : private Logger
{
public:
    TestLog() { setCurrentLogger (this); }

    TestLog (const char* variableToSet, const String& value)
        : variable (std::in_place, variableToSet, value)
    {
        setCurrentLogger (this);
    }

    ~TestLog() override { setCurrentLogger (nullptr); }

    /** The lines that fit a pattern with * and ?. */
    int count (const String& pattern) const
    {
        const ScopedLock scope (lock);
        return (int) std::count_if (lines.begin(), lines.end(),
                                    [&] (auto& line) { return line.matchesWildcard (pattern, false); });
    }

    String getText() const
    {
        const ScopedLock scope (lock);
        return lines.joinIntoString ("\n");
    }

private:
    void logMessage (const String& line) override
    {
        const ScopedLock scope (lock);
        lines.add (line);
    }

    std::optional<ScopedVariable> variable;
    CriticalSection lock;
    StringArray lines;
};
