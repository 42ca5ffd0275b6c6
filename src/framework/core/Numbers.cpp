#include "framework/core/Numbers.h"

#include <charconv>

String generalNumber (double value, int significantDigits)
{
    char text[64];
    const auto end = std::to_chars (text, text + sizeof (text), value, std::chars_format::general, significantDigits);
    return String::fromUTF8 (text, (int) (end.ptr - text));
}

String fixedNumber (double value, int decimals)
{
    // The shortest text that reads back as the value is what a person sees as the number, so 2.345 rounds up although
    // its binary value lies a little below.
    char text[400];
    auto end = std::to_chars (text, text + sizeof (text), std::abs (value), std::chars_format::fixed).ptr;
    auto digits = std::string (text, end);

    if (! std::isfinite (value))
        return digits;

    auto dot = digits.find ('.');

    if (dot == std::string::npos)
    {
        dot = digits.size();
        digits += '.';
    }

    const auto wanted = dot + 1 + (size_t) decimals;

    if (digits.size() <= wanted)
    {
        digits.append (wanted - digits.size(), '0');
    }
    else
    {
        const bool up = digits[wanted] >= '5';
        digits.resize (wanted);

        for (auto i = (int) wanted - 1; up; --i)
        {
            if (i < 0)
            {
                digits.insert (0, 1, '1');
                break;
            }

            if (digits[(size_t) i] == '.')
                continue;

            if (digits[(size_t) i] != '9')
            {
                ++digits[(size_t) i];
                break;
            }

            digits[(size_t) i] = '0';
        }
    }

    if (decimals == 0)
        digits.pop_back();

    if (value < 0 && digits.find_first_not_of ("0.") != std::string::npos)
        digits.insert (0, 1, '-');

    return digits;
}

double finiteNumber (const String& text, double defaultValue)
{
    const auto trimmed = text.trim().toStdString();
    auto begin = trimmed.data();
    const auto end = begin + trimmed.size();

    if (begin != end && *begin == '+')
        ++begin;

    double value = 0;
    const auto result = std::from_chars (begin, end, value);
    return result.ec == std::errc() ? finiteOr (value, defaultValue) : defaultValue;
}

double finiteOr (double value, double defaultValue) { return std::isfinite (value) ? value : defaultValue; }

float finiteFloat (double value, float defaultValue)
{
    return std::abs (value) <= std::numeric_limits<float>::max() ? (float) value : defaultValue;
}
