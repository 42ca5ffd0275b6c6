#include "engine/laser/job/TypedNumbers.h"

#include "framework/core/Numbers.h"

double typedValue (const String& text) { return finiteNumber (text, std::numeric_limits<double>::quiet_NaN()); }

bool isNumberInRange (const String& text, double low, double high)
{
    if (! text.containsOnly ("0123456789.") || text.indexOfChar ('.') != text.lastIndexOfChar ('.'))
        return false;

    const auto value = typedValue (text);
    return value >= low && value <= high;
}

bool isNumberInRangeOrBlank (const String& text, double low, double high, bool allowBlank)
{
    return text.isEmpty() ? allowBlank : isNumberInRange (text, low, high);
}

bool isValidSpeed (const String& mmPerMinute) { return isNumberInRange (mmPerMinute, 0.01, 60000); }
bool isValidPower (const String& percent) { return isNumberInRange (percent, 0.1, 100); }
bool isValidScale (const String& percent) { return isNumberInRange (percent, smallestScalePercent, 100); }
bool isValidBedSize (const String& millimetres) { return isNumberInRange (millimetres, smallestBedMM, largestBedMM); }

bool isValidPasses (const String& count)
{
    return isNumberInRange (count, 1, 1000) && std::floor (typedValue (count)) == typedValue (count);
}
