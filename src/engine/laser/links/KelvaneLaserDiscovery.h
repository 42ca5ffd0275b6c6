#pragma once

#include "engine/laser/links/KelvaneLaserDeviceInfo.h"
#include "framework/core/Parallel.h"
#include "framework/platform/UsbSerialPorts.h"

/** Finding devices and asking who they are. Nothing here moves a device. */
namespace KelvaneLaserDiscovery
{
struct Result
{
    std::vector<KelvaneLaserDeviceInfo> devices; // all so far, in the order found
    String status;
    bool finished = false;
};

using Report = std::function<void (const Result&)>;

/** Where a search looks. */
struct Places
{
    File terminals = getTerminalClassFolder();
    int announcementPort = 12345;
    int listenMs = 20000;
};

/** The ports of the adapters that lasers are built with, unverified. They are not opened. */
std::vector<KelvaneLaserDeviceInfo> listUsbSerialPorts (const Places& = {});

/** All that the port sends when asked for its identity. A locked controller tells it, too, and gives an advice. */
String requestGrblIdentity (const String& portText, const CancelCallback&, String& error, String& advice);

/** The result holds the device when it is verified. It is not finished when the machine is at work: check it again. */
Result checkLaserDevice (LaserConnection, const String& endpoint, const CancelCallback&);

/** Lists the USB ports, checks the typed address if it is one, then listens for Falcons and checks each that announces
    itself. The last result is finished. */
void discoverLaserDevices (const CancelCallback&, const Report&, const String& typedEndpoint, const Places& = {});

/** The device that a user most likely means: the one in the settings, else a Falcon A1C on Wi-Fi, else one that is
    verified, else, once the search is over, the first. -1 for none. */
int findLikeliestDevice (const Result&, LaserConnection, const String& typedEndpoint);

/** Whether these settings name that device. */
bool isDeviceAt (const KelvaneLaserDeviceInfo&, LaserConnection, const String& typedEndpoint);
}
