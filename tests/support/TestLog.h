#pragma once

#include "framework/core/toolkit.h"

#include <cstdlib>

/** While it lives, what is logged is kept; an environment variable may switch diagnostics on meanwhile. */
class TestLog : private Logger
{
public:
    TestLog() { setCurrentLogger (this); }

    TestLog (const char* variableToSet, const String& value)
        : variable (variableToSet)
    {
        setenv (variable, value.toRawUTF8(), 1);
        setCurrentLogger (this);
    }

    ~TestLog() override
    {
        setCurrentLogger (nullptr);

        if (variable != nullptr)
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

    const char* const variable = nullptr;
    CriticalSection lock;
    StringArray lines;
};
