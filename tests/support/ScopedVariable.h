#pragma once

#include "framework/core/toolkit.h"

#include <cstdlib>
#include <optional>

/** Sets an environment variable while it lives. Later tests, and the programs they start, find the old one. */
class ScopedVariable
{
public:
    ScopedVariable (const char* variable, const String& value)
        : name (variable)
    {
        if (const auto* text = std::getenv (name))
            earlier = text;

        setenv (name, value.toRawUTF8(), 1);
    }

    ~ScopedVariable()
    {
        if (earlier)
            setenv (name, earlier->c_str(), 1);
        else
            unsetenv (name);
    }

private:
    const char* const name;
    std::optional<std::string> earlier;

    JUCE_DECLARE_NON_COPYABLE (ScopedVariable)
};
