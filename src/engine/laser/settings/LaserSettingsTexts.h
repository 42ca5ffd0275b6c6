#pragma once

#include "engine/laser/job/KelvaneLaserSheetSetup.h"
#include "engine/laser/links/KelvaneLaserDeviceInfo.h"

// Reading never fails: what is missing or damaged takes its default.

/** The setups of a project's sheets, kept with the project. */
std::vector<KelvaneLaserSheetSetup> readLaserSetup (const String& text);
String writeLaserSetup (const std::vector<KelvaneLaserSheetSetup>&);

/** The user's laser, kept in the program's settings. */
struct LaserDeviceSettings
{
    enum Profile
    {
        falconA1C = 1,
        genericGrbl
    };

    int profile = falconA1C;
    LaserConnection connection = usbSerial;
    String endpoint;
    String width { "150" }, height { "150" }; // of the bed, in millimetres as typed
};

LaserDeviceSettings readLaserDeviceText (const String& text);
String writeLaserDeviceText (const LaserDeviceSettings&);
