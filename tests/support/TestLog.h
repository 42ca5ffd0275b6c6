#pragma once

#include "framework/core/toolkit.h"

#include <cstdlib>

/** While it lives, an environment variable switches diagnostics on and what is logged is kept. */
class TestLog : private Logger
{
public:
    TestLog (const char* variableToSet, const String& value)
        : variable (variableToSet)
    {
        setenv (variable, value.toRawUTF8(), 1);
        setCurrentLogger (this);
    }

    ~TestLog() override
    {
        setCurrentLogger (nullptr);
        unsetenv (variable);
    }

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

    const char* const variable;
    CriticalSection lock;
    StringArray lines;
};
