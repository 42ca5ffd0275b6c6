#include "engine/laser/links/DeviceEndpoint.h"

#include "engine/laser/links/DeviceText.h"

namespace
{
constexpr int defaultPort = 8080, highestPort = 65535;
constexpr int firstMulticastNetwork = 224;
}

bool isValidIPv4Address (const String& text)
{
    const auto parts = splitAt (text, '.');

    // The system would read a leading zero as the mark of an octal number.
    for (auto& part : parts)
        if (! isDigits (part, 3) || part.getIntValue() > 255 || (part.startsWithChar ('0') && part != "0"))
            return false;

    return parts.size() == 4 && parts[0] != "0" && parts[0].getIntValue() < firstMulticastNetwork;
}

bool parseDeviceEndpoint (const String& text, String& host, int& port)
{
    auto rest = text.trim();

    if (rest.startsWithIgnoreCase ("http://"))
        rest = rest.fromFirstOccurrenceOf ("//", false, false);

    if (rest.endsWithChar ('/'))
        rest = rest.dropLastCharacters (1);

    const auto parts = splitAt (rest, ':');

    if (parts.size() > 2 || ! isValidIPv4Address (parts[0]) || (parts.size() == 2 && ! isDigits (parts[1], 5)))
        return false;

    host = parts[0];
    port = parts.size() == 2 ? parts[1].getIntValue() : defaultPort;
    return port >= 1 && port <= highestPort;
}

String normaliseDeviceEndpoint (const String& text)
{
    String host;
    int port = 0;
    return parseDeviceEndpoint (text, host, port) ? host + ":" + String (port) : String();
}
