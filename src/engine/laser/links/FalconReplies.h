#pragma once

#include "framework/core/toolkit.h"

// The Falcon answers {"errorcode": 0, "payload": {"result": 0, ...}}. Anything else may arrive as well.

/** A field of the payload; void when there is none, or when the error code is not 0. */
var readFalconField (const String& reply, const char* name);

/** The error code is 0, and so is the result if there is one. */
bool isFalconReplyOk (const String& reply);

/** The device said no, which is more than not having said yes. */
bool isFalconRefusal (const String& reply);

/** The reason for a reply that is not OK, as a sentence for the user. */
String checkFalconReply (const String& reply);

constexpr int falconIdle = 2;

/** -1 when the reply tells none. */
int readFalconState (const String& reply);

/** Idle or busy, and neither unavailable nor in alarm. */
bool isSoundFalconState (int state);

bool parseDeviceNumber (const String& text, double& value);

/** How far the tray of an A1C can travel; false for the work area of any other machine. */
bool parseFalconWorkArea (const String& reply, double& zTravelMM);

/** The height of the tray; false when any axis is outside its travel. */
bool parseFalconPosition (const String& reply, double zTravelMM, double& z);
