#pragma once

#include "engine/laser/links/KelvaneLaserFrame.h"
#include "engine/laser/links/KelvaneSerialPort.h"

// Talking to a GRBL controller, below the level of a job.

/** Numbered like the states of a Falcon. */
enum GrblState
{
    grblUnknown = -1,
    grblIdle = 2,
    grblAlarm = 4,
    grblDoor = 5,
    grblBusy = 8,
    grblHold = 9
};

/** Of a status report such as "<Idle|MPos:0.000,0.000,0.000>"; unknown for any other line. */
int parseGrblState (const String& line);

/** Whether a status report places the head at the controller's zero. */
bool standsAtGrblZero (const String& line);

/** Whether it counts from an origin of the user's, whose distance from the zero only every tenth report or so tells. */
bool hidesGrblZero (const String& line);

/** The line with which a controller starts, also after a reset. */
bool isGrblBanner (const String& line);

/** Reads once and hands on every whole line that is not empty, trimmed. False when the port has failed or floods.
    @param pending  the start of a line whose end has not arrived; kept from call to call */
bool readGrblLines (const KelvaneSerialLink&, String& pending, int timeoutMs,
                    const std::function<void (const String&)>& handleLine);

/** What a controller answered to the question who it is. */
struct GrblIdentityAnswer
{
    bool wasAsked = false;
    bool portFailed = false;
    bool hasRestarted = false; // its banner came; a second answer may be on its way
    String text;               // all lines that came, with the identity or without
};

/** Asks, and waits up to 2.2 s for the identity, or as long again when the controller starts meanwhile. */
GrblIdentityAnswer askGrblIdentity (const KelvaneSerialLink&, String& pending, const CancelCallback&,
                                    const KelvaneLaserClock&);

/** Ends what a program that has gone, perhaps killed, may have left behind: a beam that stays on after the last move or
    in a feed hold, as it does out of laser mode. Moves end by themselves.
    @return whether the controller was at work, which keeps it from saying who it is */
bool endLeftoverBeam (const KelvaneSerialLink&, String& pending);

constexpr auto grblNotIdleText =
    "The GRBL device is not idle or its state is unavailable. Resolve this on the device before continuing.";

/** The stop sequence: a feed hold, so that the controller keeps its position; a reset, which switches the beam off and
    drops all that is queued; then the controller's word that it stands. It takes 4 s when nothing answers. */
KelvaneLaserFrame::Update stopGrblDevice (const KelvaneSerialLink&, bool isSheet, const KelvaneLaserClock&);

namespace KelvaneLaserFrame
{
/** Opens the port for the stop sequence alone. */
Update stopGrblJob (const String& portText, bool isSheet);
}
