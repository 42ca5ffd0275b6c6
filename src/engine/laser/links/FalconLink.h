#pragma once

#include "engine/laser/links/KelvaneLaserFrame.h"

/** One request to one Falcon: the body of the reply, or an empty text and the error. */
using KelvaneFalconRequest =
    std::function<String (const char* path, const String& body, bool post, const CancelCallback&, String& error)>;

// A Falcon gets the whole job and then works by itself: it goes on burning until it is told to stop.
namespace KelvaneLaserFrame
{
/** Checks the device, uploads, starts, and follows the action to its end. Of an AutoFocus only the action counts. */
void runFalconAction (const KelvaneGcodeProgram&, const CancelCallback&, const Report&, const KelvaneFalconRequest&,
                      const KelvaneLaserClock& = {});

/** Tells the device to stop, and waits up to 2 s for it to be idle. */
Update stopFalconJob (const KelvaneFalconRequest&, LaserAction, const KelvaneLaserClock& = {});

/** The same after a request, sent at that time, that was to move the device and had no answer. It may still be on its
    way, and the stop can overtake it: an idle device is watched for a while, and then stopped once more. */
Update stopLateStart (const KelvaneFalconRequest&, LaserAction, double sentMs, const KelvaneLaserClock&);

/** Makes room to take a finished sheet out; gives the sheet's last record. */
Update lowerFalconTray (const CancelCallback&, const Report&, const KelvaneFalconRequest&,
                        const KelvaneLaserClock& = {});
}
