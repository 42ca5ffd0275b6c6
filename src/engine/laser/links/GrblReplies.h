#pragma once

#include "framework/core/toolkit.h"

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

/** The line with which a controller starts, also after a reset. */
bool isGrblBanner (const String& line);
