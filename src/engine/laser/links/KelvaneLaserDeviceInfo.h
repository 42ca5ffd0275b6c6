#pragma once

#include "framework/core/toolkit.h"

/** How a device is reached. The numbers are stored in the settings. Every switch over the connections names them all,
   so that the compiler knows what a new one lacks. */
enum LaserConnection : int
{
    usbSerial = 1,
    tcp = 2, // can be chosen, but nothing runs over it
    falconHttp = 3,

    lastLaserConnection = falconHttp
};

/** A device that was found or checked. */
struct KelvaneLaserDeviceInfo
{
    LaserConnection kind = usbSerial;
    String endpoint; // the path of the port, or "host:port"
    String model, firmware;
    bool verified = false; // it has answered with an identity
    String advice;         // what it needs before it can start anything; mostly empty

    /** For a list of devices. */
    String getLabel() const;

    /** Of a verified device, for a status line. */
    String describeIdentity() const;

    bool isFalconA1C() const;
    bool isFalconA1COnWiFi() const { return isFalconA1C() && kind == falconHttp; }
};

// What devices say about themselves. Each reader leaves the record alone when it gives false, and keeps only plain
// characters of what it reads.

/** A UDP datagram that may come from a Falcon. It is believed only as to the port: the address is the sender's. */
bool parseFalconAnnouncement (const String& datagram, const String& sender, KelvaneLaserDeviceInfo&);
constexpr int longestFalconAnnouncement = 4096;

bool identifyFalconModel (const String& reply, KelvaneLaserDeviceInfo&);

/** Empty when the reply tells none. */
String readFalconFirmware (const String& reply);

/** Looks for the line "[VER:...]". */
bool identifyGrblDevice (const String& text, KelvaneLaserDeviceInfo&);
constexpr int longestGrblIdentity = 8192;
