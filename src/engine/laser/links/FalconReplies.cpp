#include "engine/laser/links/FalconReplies.h"

#include "engine/laser/links/DeviceText.h"
#include "framework/core/OutsideText.h"

#include <charconv>

namespace
{
constexpr int coverOpenCode = 1001315, alarmBit = 4;
constexpr double bedSideMM = 150, longestTravelMM = 148;

bool isInteger (const var& value) { return value.isInt() || value.isInt64(); }
bool isZero (const var& value) { return isInteger (value) && (int64) value == 0; }
bool isFailureCode (const var& value) { return isInteger (value) && (int64) value != 0; }

/** Empty unless there are that many and all are numbers. */
std::vector<double> parseNumbers (const String& text, juce_wchar separator, int count)
{
    std::vector<double> numbers;

    for (auto& part : splitAt (text, separator))
        if (! parseDeviceNumber (part, numbers.emplace_back()))
            return {};

    return (int) numbers.size() == count ? numbers : std::vector<double>();
}

String readText (const String& reply, const char* name)
{
    return isFalconReplyOk (reply) ? readFalconField (reply, name).toString() : String();
}
}

var readFalconField (const String& reply, const char* name)
{
    const auto json = parseJsonText (reply);
    return isZero (json["errorcode"]) ? json["payload"][name] : var();
}

bool isFalconReplyOk (const String& reply)
{
    const auto json = parseJsonText (reply);
    const auto& payload = json["payload"];
    return isZero (json["errorcode"]) && (! payload.hasProperty ("result") || isZero (payload["result"]));
}

bool isFalconRefusal (const String& reply)
{
    const auto json = parseJsonText (reply);
    return isFailureCode (json["errorcode"]) || isFailureCode (json["payload"]["result"]);
}

String checkFalconReply (const String& reply)
{
    const auto json = parseJsonText (reply);
    const auto& result = json["payload"]["result"];
    const auto code = (isFailureCode (result) ? result : json["errorcode"]).toString().getLargeIntValue();

    if (code == coverOpenCode)
        return "Close the Falcon's cover, then try again (1001315).";

    return code != 0 ? "Falcon reported error " + String (code) + "." : String ("Invalid device reply.");
}

int readFalconState (const String& reply)
{
    const auto state = readFalconField (reply, "state");
    return isFalconReplyOk (reply) && state.isInt() ? (int) state : -1;
}

bool isSoundFalconState (int state) { return state >= falconIdle && (state & alarmBit) == 0; }

bool parseDeviceNumber (const String& text, double& value)
{
    const auto number = text.trim().toStdString();
    const auto* end = number.data() + number.size();
    const auto read = std::from_chars (number.data(), end, value);
    return number.find_first_not_of ("-0123456789.") == number.npos && read.ec == std::errc() && read.ptr == end;
}

bool parseFalconWorkArea (const String& reply, double& zTravelMM)
{
    const auto text = readText (reply, "area");
    const auto sizes = parseNumbers (text.dropLastCharacters (2), '*', 3);

    if (! text.endsWith ("mm") || sizes.empty())
        return false;

    zTravelMM = sizes[2];
    return sizes[0] == bedSideMM && sizes[1] == bedSideMM && zTravelMM > 0 && zTravelMM <= longestTravelMM;
}

bool parseFalconPosition (const String& reply, double zTravelMM, double& z)
{
    const auto text = readText (reply, "mpos");
    const auto axes = parseNumbers (text.substring (1).dropLastCharacters (1), ',', 4);

    if (! text.startsWithChar ('<') || ! text.endsWithChar ('>') || axes.empty())
        return false;

    const auto isWithin = [] (double position, double travel) { return position >= 0 && position <= travel; };
    z = axes[2];
    return isWithin (axes[0], bedSideMM) && isWithin (axes[1], bedSideMM) && isWithin (z, zTravelMM);
}
