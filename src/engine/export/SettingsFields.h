#pragma once

#include "framework/core/Numbers.h"

// Option records name their settings once, in a function template that shows every field with its key and bounds to a
// visitor; these two visitors load and save them.

class SettingsReader
{
public:
    explicit SettingsReader (const PropertySet& source, const String& keyPrefix = {})
        : settings (source)
        , prefix (keyPrefix)
    {
    }

    void operator() (const char* key, bool& field) { field = settings.getBoolValue (prefix + key, field); }
    void operator() (const char* key, String& field) { field = settings.getValue (prefix + key, field); }

    void operator() (const char* key, int& field, int lowest, int highest)
    {
        field = jlimit (lowest, highest, settings.getIntValue (prefix + key, field));
    }

    void operator() (const char* key, double& field, double lowest, double highest)
    {
        if (settings.containsKey (prefix + key))
            field = finiteNumber (settings.getValue (prefix + key), 0);

        field = jlimit (lowest, highest, field);
    }

private:
    const PropertySet& settings;
    String prefix;
};

class SettingsWriter
{
public:
    explicit SettingsWriter (PropertySet& target, const String& keyPrefix = {})
        : settings (target)
        , prefix (keyPrefix)
    {
    }

    template <typename Value, typename... Bounds>
    void operator() (const char* key, const Value& field, Bounds...)
    {
        if constexpr (std::is_same_v<Value, double>)
        {
            const auto text = generalNumber (field, 15);
            settings.setValue (prefix + key, finiteNumber (text, 0) == field ? text : generalNumber (field, 17));
        }
        else
        {
            settings.setValue (prefix + key, field);
        }
    }

private:
    PropertySet& settings;
    String prefix;
};
