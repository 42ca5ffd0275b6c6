#include "engine/laser/simulators/SimulatedFalcon.h"

#include "framework/core/Numbers.h"
#include "framework/core/OutsideText.h"

namespace
{
String accept (const String& fields = {}) { return R"({"errorcode":0,"payload":{)" + fields + R"("result":0}})"; }
String tell (const String& name, const String& text) { return accept (name.quoted() + ":" + text.quoted() + ","); }
String refuse (int code) { return R"({"errorcode":)" + String (code) + "}"; }
}

String SimulatedFalcon::answer (const String& path, const String& body)
{
    requests.add (path);

    if (path == "/system/getDeviceModel")
        return tell ("deviceModel", model);

    if (path == "/system/getCurVersion")
        return tell ("curversion", "1.0.38");

    if (path == "/work/state")
        return accept (R"("state":)" + String (getState()) + ",");

    if (path == "/work/getWorkArea")
        return tell ("area", area);

    if (path == "/work/mpos")
        return tell ("mpos", "<0.000,150.000," + fixedNumber (trayMM, 4) + ",-1>");

    if (path == "/work/preview")
        return start (Work::frame, startDelayMs, frameMs);

    if (path == "/work/start")
        return start (Work::sheet, startDelayMs, sheetMs);

    if (path == "/work/probe")
        return start (Work::focus, 0, frameMs);

    if (path == "/work/Jog")
        return lastJog = body, start (Work::tray, 0, trayMs);

    if (path == "/work/upload?action=upload")
        uploaded = body;
    else if (path != "/work/stop")
        return refuse (404);
    else if (! ignoresStop)
        work = Work::none;

    return accept();
}

String SimulatedFalcon::start (Work kind, int delayMs, int durationMs)
{
    if (isCoverOpen || isAtWork())
        return refuse (isCoverOpen ? 1001315 : 1001001);

    work = kind;
    motionFromMs = nowMs + delayMs;
    doneAtMs = motionFromMs + durationMs;
    return accept();
}

void SimulatedFalcon::advance (int milliseconds)
{
    nowMs += milliseconds;

    if (isBeamOn())
        lastBeamMs = jmin (nowMs, doneAtMs);

    if (nowMs < doneAtMs)
        return;

    if (work == Work::tray)
        trayMM += (double) parseJsonText (lastJog)["distance"];

    finishedSheets += work == Work::sheet ? 1 : 0;
    work = Work::none;
}
