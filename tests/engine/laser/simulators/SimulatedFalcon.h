#pragma once

#include "framework/core/toolkit.h"

/** A Falcon A1C as its requests show it. Once started it goes on burning until it gets "/work/stop" or is done. It has
    no clock and no thread; time passes when it is told so. */
class SimulatedFalcon
{
public:
    enum class Work
    {
        none,
        frame,
        sheet,
        focus,
        tray
    };

    /** The body of the reply. */
    String answer (const String& path, const String& body);
    void advance (int milliseconds);

    /** Also while it still shows as idle. */
    bool isAtWork() const { return work != Work::none; }
    bool isBeamOn() const { return work == Work::sheet && nowMs >= motionFromMs; }
    int count (const String& path) const { return (int) std::count (requests.begin(), requests.end(), path); }

    // How it is built
    String model = "Creality Falcon A1C", area = "150*150*148mm";
    int startDelayMs = 700; // between accepting a job and showing as busy
    int frameMs = 1000, sheetMs = 3000, trayMs = 500;
    double trayMM = 80;

    // Faults
    bool isCoverOpen = false;
    bool hasAlarm = false;
    bool ignoresStop = false;

    // What has happened
    int nowMs = 0;
    int lastBeamMs = -1;
    int finishedSheets = 0;
    String uploaded, lastJog;
    StringArray requests; // their paths

private:
    String start (Work, int delayMs, int durationMs);
    int getState() const { return hasAlarm ? 12 : isAtWork() && nowMs >= motionFromMs ? 8 : 2; }

    Work work = Work::none;
    int motionFromMs = 0, doneAtMs = 0;
};
