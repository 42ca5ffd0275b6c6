#include "engine/laser/links/KelvaneLaserFrame.h"

void KelvaneLaserClock::sleepSteps (int steps, const CancelCallback& cancel) const
{
    for (int i = 0; i < steps && ! cancel(); ++i)
        sleep (50);
}

namespace KelvaneLaserFrame
{
String getActionName (LaserAction action)
{
    return action == LaserAction::autoFocus ? "AutoFocus" : action == LaserAction::sheet ? "Sheet" : "Frame";
}

Update estimateProgress (const KelvaneGcodeProgram& program, double elapsedMs)
{
    Update update { processingText };
    update.elapsedSeconds = jmax (0.0, elapsedMs / 1000);

    if (std::isfinite (program.estimatedSeconds) && program.estimatedSeconds > 0)
    {
        update.progress = jmin (update.elapsedSeconds / program.estimatedSeconds, highestProgress);
        update.remainingSeconds = jmax (program.estimatedSeconds - update.elapsedSeconds, 0.0);
    }

    return update;
}

Update endWith (const String& status) { return { status, true }; }
Update nothingToRun() { return endWith ("No valid sheet outline to frame."); }
Update canceledBeforeMotion (const String& actionName) { return endWith (actionName + " canceled before motion."); }
Update finished (const String& actionName) { return endWith (actionName + " finished. Device is idle."); }
Update stopped (const String& actionName) { return endWith (actionName + " stopped. Device is idle."); }

Update stopNotConfirmed (const String& reason)
{
    auto update = endWith ("Stop could not be confirmed. " + (reason.isEmpty() ? reason : reason + " ")
                           + "Use the device's Stop control; you can retry Stop here.");
    update.stopUnconfirmed = true;
    return update;
}

Update afterFailure (const String& failure, Update stop)
{
    stop.status = failure + stop.status;
    return stop;
}
}
