#pragma once

#include "engine/laser/links/GrblLink.h"

/** Checks that an idle GRBL controller is there, feeds it the job as fast as its buffer takes it, and waits until it
    has done all of it. */
void streamGrblJob (const KelvaneGcodeProgram&, const CancelCallback&, const KelvaneLaserFrame::Report&,
                    const KelvaneSerialLink&, const KelvaneLaserClock&);

namespace KelvaneLaserFrame
{
/** The same on a serial port, which is free again when the last record is reported. */
void runGrblJob (const String& portText, const KelvaneGcodeProgram&, const CancelCallback&, const Report&);
}
