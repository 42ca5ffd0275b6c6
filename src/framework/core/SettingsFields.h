#pragma once

#include "framework/core/Numbers.h"

#include <optional>

// A stored record names its fields once, in a function template visitFields that shows every field with its key to a
// visitor: a number with its bounds and the significant digits of its text, what is no plain value with an object that
// turns it into text and back. The visitors below load and save; haveSameFields compares.

/** As many digits as give the very same number back. */
constexpr int exactDigits = 0;

/** Reads from a PropertySet or a PairMerger. A field stays as it is without a key, or when its text is no number. */
template <typename Store>
class SettingsReader
{
public:
    /** @param numberOfDamagedText  taken where a text is no number */
    explicit SettingsReader (const Store& source, const String& keyPrefix = {},
                             std::optional<double> numberOfDamagedText = {})
        : settings (source)
        , prefix (keyPrefix)
        , damagedNumber (numberOfDamagedText)
    {
    }

    void operator() (const char* key, String& field) const { field = find (key).value_or (field); }

    void operator() (const char* key, bool& field) const
    {
        if (const auto text = find (key))
            field = text->getIntValue() != 0;
    }

    void operator() (const char* key, int& field) const
    {
        if (const auto text = find (key))
            field = text->getIntValue();
    }

    void operator() (const char* key, int& field, int lowest, int highest) const
    {
        operator() (key, field);
        field = jlimit (lowest, highest, field);
    }

    void operator() (const char* key, double& field, int) const
    {
        if (const auto text = find (key))
            field = finiteNumber (*text, damagedNumber.value_or (field));
    }

    void operator() (const char* key, float& field, int digits) const
    {
        double number = field;
        operator() (key, number, digits);
        field = finiteFloat (number, field);
    }

    template <typename Number>
    void operator() (const char* key, Number& field, double lowest, double highest, int digits = exactDigits) const
    {
        operator() (key, field, digits);
        field = (Number) jlimit (lowest, highest, (double) field);
    }

    template <typename Value, typename Form>
    auto operator() (const char* key, Value& field, Form&& form) const -> decltype (form.read (String()), void())
    {
        if (const auto text = find (key))
            field = form.read (*text);
    }

private:
    std::optional<String> find (const char* key) const
    {
        return settings.containsKey (prefix + key) ? std::optional (settings.getValue (prefix + key)) : std::nullopt;
    }

    const Store& settings;
    String prefix;
    std::optional<double> damagedNumber;
};

/** Writes to a PropertySet or a PairMerger. */
template <typename Store>
class SettingsWriter
{
public:
    explicit SettingsWriter (Store& target, const String& keyPrefix = {})
        : settings (target)
        , prefix (keyPrefix)
    {
    }

    void operator() (const char* key, const String& field) const { settings.setValue (prefix + key, field); }
    void operator() (const char* key, const bool& field) const { operator() (key, String (field ? "1" : "0")); }
    void operator() (const char* key, const int& field) const { operator() (key, String (field)); }

    void operator() (const char* key, const double& field, int digits) const
    {
        auto text = generalNumber (field, digits == exactDigits ? 15 : digits);

        if (digits == exactDigits && finiteNumber (text, 0) != field)
            text = generalNumber (field, 17);

        operator() (key, text);
    }

    template <typename Number>
    void operator() (const char* key, const Number& field, double, double, int digits = exactDigits) const
    {
        operator() (key, (double) field, digits);
    }

    template <typename Value, typename Form>
    auto operator() (const char* key, const Value& field, Form&& form) const -> decltype (form.read (String()), void())
    {
        operator() (key, form.write (field));
    }

private:
    Store& settings;
    String prefix;
};

/** Whether two records are the same in every field that visit (record, visitor) shows. */
template <typename Record, typename Visit>
bool haveSameFields (const Record& a, const Record& b, Visit visit)
{
    std::vector<const void*> fields;
    visit (a, [&] (const char*, const auto& field, auto&&...) { fields.push_back (&field); });

    auto other = fields.begin();
    bool same = true;
    visit (b,
           [&] (const char*, const auto& field, auto&&...)
           {
               same = same && *static_cast<decltype (&field)> (*other) == field;
               ++other;
           });
    return same;
}
