#pragma once

#include "engine/laser/links/GrblLink.h"
#include "engine/laser/links/GrblZero.h"

/** Checks that an idle GRBL controller is there, feeds it the job as fast as its buffer takes it, and then leads the
    head back to X0 Y0 with the beam off; the job ends when it stands there. When the controller may count from another
    place than before, it only says so, and the next call goes ahead. */
void streamGrblJob (const KelvaneGcodeProgram&, const CancelCallback&, const KelvaneLaserFrame::Report&,
                    const KelvaneSerialLink&, GrblZero&, const KelvaneLaserClock&);

namespace KelvaneLaserFrame
{
/** The same on a serial port, which is free again when the last record is reported. */
void runGrblJob (const String& portText, const KelvaneGcodeProgram&, const CancelCallback&, const Report&);
}
