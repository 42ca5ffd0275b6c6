#include "engine/laser/links/FalconSession.h"
#include "framework/core/Numbers.h"

// Lowering the tray after a sheet. It moves only as far as the device itself says there is room.

namespace KelvaneLaserFrame
{
namespace
{
constexpr double usualDropMM = 50.8, smallestDropMM = 0.1, toleranceMM = 0.05;
constexpr auto focusText = " Press AutoFocus before the next sheet."; // nothing else raises the tray again
constexpr int trayPatienceMs = 15000, stepsBetweenPolls = 4;

struct TrayMove
{
    const Report& report;
    const KelvaneLaserClock& clock;
    FalconSession device;
    double travelMM = 0, heightMM = 0, dropMM = 0;

    Update run()
    {
        if (device.cancel())
            return notLowered ({});

        report ({ "Sheet finished. Checking available tray travel..." });

        if (! parseFalconWorkArea (device.get ("/work/getWorkArea"), travelMM) || device.cancel())
            return notLowered ("the device's travel limits could not be verified.");

        if (! readHeight (heightMM) || device.cancel())
            return notLowered ("the tray position is unavailable or outside its travel limits.");

        dropMM = std::floor (jmin (heightMM, usualDropMM) * 1000) / 1000;

        if (dropMM < smallestDropMM)
            return endWith ("Sheet finished. Tray is already at its lower limit.");

        if (device.getState() != falconIdle || device.cancel())
            return notLowered ("the device is no longer idle.");

        report ({ "Sheet finished. Lowering tray " + fixedNumber (dropMM, 1) + " mm"
                  + (dropMM < usualDropMM ? " (available travel)" : " (2 inches)") + "..." });

        const auto sentMs = clock.now();
        const auto reply =
            device.post ("/work/Jog", R"({"axis":2,"distance":-)" + fixedNumber (dropMM, 3) + R"(,"speed":1000})");

        if (isFalconReplyOk (reply))
            return follow();

        return tellOfStop ("Tray lowering failed. " + device.explain (reply) + " ",
                           device.mayActLater (reply)
                               ? stopLateStart (device.request, LaserAction::sheet, sentMs, clock)
                               : stopFalconJob (device.request, LaserAction::sheet, clock));
    }

    Update follow()
    {
        for (const auto startMs = clock.now(); ! device.cancel() && clock.now() - startMs < trayPatienceMs;)
        {
            const auto state = device.getState();
            double reachedMM = 0;

            if (! isSoundFalconState (state) || device.cancel())
                return stop ("Tray status could not be confirmed. ");

            if (! readHeight (reachedMM) || device.cancel())
                return stop ("Tray position could not be confirmed. ");

            if (state == falconIdle && std::abs (reachedMM - (heightMM - dropMM)) <= toleranceMM)
                return endWith ("Sheet finished. Tray lowered " + fixedNumber (dropMM, 1) + " mm. Device is idle."
                                + focusText);

            clock.sleepSteps (stepsBetweenPolls, device.cancel);
        }

        return stop ("Tray movement did not finish at the requested position. ");
    }

    bool readHeight (double& z) { return parseFalconPosition (device.get ("/work/mpos"), travelMM, z); }

    // In both endings a cancel takes the place of the reason: it makes requests look as if they had failed.

    Update notLowered (const String& reason) const
    {
        return endWith ("Sheet finished. Tray not lowered: " + (device.cancel() ? "canceled." : reason));
    }

    Update stop (const String& reason) const
    {
        return tellOfStop (reason, stopFalconJob (device.request, LaserAction::sheet, clock));
    }

    Update tellOfStop (const String& reason, Update update) const
    {
        const auto failure = "Sheet finished. " + (device.cancel() ? String() : reason);

        if (! update.stopUnconfirmed)
            update.status = String ("Tray lowering stopped. Device is idle.") + focusText;

        return afterFailure (failure, update);
    }
};
}

Update lowerFalconTray (const CancelCallback& cancel, const Report& report, const KelvaneFalconRequest& request,
                        const KelvaneLaserClock& clock)
{
    return TrayMove { report, clock, { request, cancel } }.run();
}
}
