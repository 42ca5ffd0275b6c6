#include "engine/laser/links/KelvaneLaserDeviceInfo.h"

#include "engine/laser/links/DeviceEndpoint.h"
#include "engine/laser/links/FalconReplies.h"
#include "framework/core/OutsideText.h"

namespace
{
constexpr auto falconA1C = "Creality Falcon A1C";
constexpr int longestModelReply = 32768, longestIdentity = 120;

String keepPlain (const String& text)
{
    return text.retainCharacters ("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 ._-()/")
        .substring (0, longestIdentity);
}

/** Before its endpoint. */
String getPrefix (LaserConnection kind)
{
    switch (kind)
    {
        case usbSerial: return "USB: ";
        case tcp: return "TCP: ";
        case falconHttp: return "Wi-Fi / HTTP: ";
    }

    return {};
}
}

String KelvaneLaserDeviceInfo::getLabel() const
{
    return (model.isEmpty() ? "USB serial" : model) + (verified ? "" : " (unverified)") + " - " + getPrefix (kind)
           + endpoint;
}

String KelvaneLaserDeviceInfo::describeIdentity() const
{
    return "Verified " + model + (firmware.isEmpty() ? String() : " - firmware " + firmware) + " at " + endpoint
           + (advice.isEmpty() ? advice : ". " + advice);
}

bool KelvaneLaserDeviceInfo::isFalconA1C() const { return verified && model == falconA1C; }

bool parseFalconAnnouncement (const String& datagram, const String& sender, KelvaneLaserDeviceInfo& device)
{
    if (datagram.length() > longestFalconAnnouncement || ! isValidIPv4Address (sender))
        return false;

    const auto json = parseJsonText (datagram);
    const auto endpoint = normaliseDeviceEndpoint (sender + ":" + json["port"].toString());

    if (! json["devName"].toString().startsWith ("cv_laser_") || endpoint.isEmpty())
        return false;

    device = { falconHttp, endpoint };
    return true;
}

bool identifyFalconModel (const String& reply, KelvaneLaserDeviceInfo& device)
{
    if (reply.length() > longestModelReply)
        return false;

    const auto model = readFalconField (reply, "deviceModel").toString().trim();

    if (! model.startsWithIgnoreCase ("Creality Falcon "))
        return false;

    device.model = keepPlain (model);
    device.verified = true;
    return true;
}

String readFalconFirmware (const String& reply) { return keepPlain (readFalconField (reply, "curversion").toString()); }

bool identifyGrblDevice (const String& text, KelvaneLaserDeviceInfo& device)
{
    if (text.length() > longestGrblIdentity)
        return false;

    for (auto& raw : StringArray::fromLines (text))
        if (const auto line = raw.trim(); line.startsWith ("[VER:") && line.endsWithChar (']'))
        {
            const bool isFalcon = line.containsIgnoreCase ("CV40mini-MASTER") || line.containsIgnoreCase ("Falcon A1C");
            device.firmware = keepPlain (line.fromFirstOccurrenceOf (":", false, false));
            device.model = isFalcon ? falconA1C : "GRBL controller";
            device.verified = true;
            return true;
        }

    return false;
}
