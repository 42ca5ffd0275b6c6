#pragma once

#include "engine/laser/links/GrblLink.h"
#include "engine/laser/links/GrblZero.h"

/** Checks that an idle GRBL controller is there, feeds it the job as fast as its buffer takes it, and waits until it
    has done all of it. When the controller has restarted, it only says so, and the next call goes ahead. */
void streamGrblJob (const KelvaneGcodeProgram&, const CancelCallback&, const KelvaneLaserFrame::Report&,
                    const KelvaneSerialLink&, GrblZero&, const KelvaneLaserClock&);

namespace KelvaneLaserFrame
{
/** The same on a serial port, which is free again when the last record is reported. */
void runGrblJob (const String& portText, const KelvaneGcodeProgram&, const CancelCallback&, const Report&);
}
