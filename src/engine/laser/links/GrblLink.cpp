#include "engine/laser/links/GrblLink.h"

#include "engine/laser/links/KelvaneLaserDeviceInfo.h"

using namespace KelvaneLaserFrame;

namespace
{
// The controller acts on these three as they arrive, ahead of the lines in its buffer.
constexpr auto statusQuery = "?", feedHold = "!", softReset = "\x18";
constexpr auto identityRequest = "$I\n";

constexpr int mostPending = 65536;
constexpr int identityPatienceMs = 2200, identityReadMs = 50;
constexpr int holdPatienceMs = 1500, confirmPatienceMs = 2500;
constexpr int workPatienceMs = 500;
constexpr double positionToleranceMM = 0.0005;
constexpr int stopQueryPeriodMs = 100, stopReadMs = 20, pauseMs = 10;

/** Asks for the state again and again until a line satisfies the test or the time is up. False when the port failed. */
bool queryUntil (const KelvaneSerialLink& link, String& pending, const KelvaneLaserClock& clock, int patienceMs,
                 const std::function<bool (const String&)>& isAwaited)
{
    const auto startMs = clock.now();
    auto nextQueryMs = startMs;
    bool hasCome = false;

    for (; clock.now() - startMs < patienceMs; clock.sleep (pauseMs))
    {
        if (clock.now() >= nextQueryMs)
        {
            nextQueryMs = clock.now() + stopQueryPeriodMs;

            if (! link.write (statusQuery))
                return false;
        }

        const auto handleLine = [&] (const String& line)
        {
            if (parseGrblState (line) != grblUnknown || line.contains ("Hold:0"))
                hasCome = isAwaited (line);
        };

        if (! readGrblLines (link, pending, stopReadMs, handleLine))
            return false;

        if (hasCome)
            break;
    }

    return true;
}

StringArray readAxes (const String& line, const char* name)
{
    const auto axes = line.fromFirstOccurrenceOf (name, false, false).initialSectionContainingOnly ("0123456789.,-");
    return StringArray::fromTokens (axes, ",", {});
}

bool tellsOfStandstill (const String& line)
{
    const auto state = parseGrblState (line);
    return line.contains ("Hold:0") || state == grblIdle || state == grblAlarm || state == grblDoor;
}
}

int parseGrblState (const String& line)
{
    if (! line.startsWithChar ('<') || ! line.endsWithChar ('>'))
        return grblUnknown;

    static const std::map<String, GrblState> states { { "Idle", grblIdle },  { "Alarm", grblAlarm },
                                                      { "Door", grblDoor },  { "Hold", grblHold },
                                                      { "Run", grblBusy },   { "Jog", grblBusy },
                                                      { "Home", grblBusy },  { "Check", grblBusy },
                                                      { "Cycle", grblBusy }, { "Queue", grblBusy } };

    const auto state = states.find (line.substring (1).initialSectionNotContaining (">|,:").trim());
    return state != states.end() ? state->second : grblUnknown;
}

bool standsAtGrblZero (const String& line)
{
    const auto place = readAxes (line, "Pos:");
    const auto origin = line.contains ("WPos:") ? readAxes (line, "WCO:") : StringArray();

    for (int i = 0; i < place.size(); ++i)
        if (std::abs (place[i].getDoubleValue() + origin[i].getDoubleValue()) > positionToleranceMM)
            return false;

    return ! place.isEmpty();
}

bool hidesGrblZero (const String& line) { return line.contains ("WPos:") && ! line.contains ("WCO:"); }

bool isGrblBanner (const String& line)
{
    // Relatives of GRBL put their own names first, but all end alike.
    return line.startsWithIgnoreCase ("Grbl") || line.endsWith ("for help]");
}

bool readGrblLines (const KelvaneSerialLink& link, String& pending, int timeoutMs,
                    const std::function<void (const String&)>& handleLine)
{
    if (! link.read (pending, timeoutMs) || pending.length() > mostPending)
        return false;

    for (auto end = pending.indexOfChar ('\n'); end >= 0; end = pending.indexOfChar ('\n'))
    {
        const auto line = pending.substring (0, end).trim();
        pending = pending.substring (end + 1);

        if (line.isNotEmpty())
            handleLine (line);
    }

    return true;
}

GrblIdentityAnswer askGrblIdentity (const KelvaneSerialLink& link, String& pending, const CancelCallback& cancel,
                                    const KelvaneLaserClock& clock)
{
    GrblIdentityAnswer answer;
    answer.wasAsked = link.write (identityRequest);
    answer.portFailed = ! answer.wasAsked;

    auto startMs = clock.now();
    KelvaneLaserDeviceInfo device;

    while (! answer.portFailed && ! cancel() && clock.now() - startMs < identityPatienceMs
           && answer.text.length() < longestGrblIdentity)
    {
        bool startsNow = false;

        const auto collect = [&] (const String& line)
        {
            answer.text << line << "\n";
            startsNow |= isGrblBanner (line);
        };

        answer.portFailed = ! readGrblLines (link, pending, identityReadMs, collect);

        // Some take nearly all of the time to start.
        if (startsNow && ! std::exchange (answer.hasRestarted, true))
            startMs = clock.now();

        if (identifyGrblDevice (answer.text, device))
            break;

        // Opening the port restarts many boards, and they miss the question.
        if (startsNow && ! answer.portFailed)
            answer.portFailed = ! link.write (identityRequest);

        clock.sleep (pauseMs);
    }

    return answer;
}

Update stopGrblDevice (const KelvaneSerialLink& link, bool isSheet, const KelvaneLaserClock& clock)
{
    String pending;
    const bool portWorks =
        link.write (feedHold) && queryUntil (link, pending, clock, holdPatienceMs, tellsOfStandstill);

    // Whatever has failed: a controller that is not in laser mode keeps its beam on while it holds.
    const bool wasReset = link.write (softReset);
    int state = grblUnknown;

    if (portWorks && wasReset)
        queryUntil (link, pending, clock, confirmPatienceMs,
                    [&] (const String& line)
                    {
                        state = parseGrblState (line);
                        return state == grblIdle || state == grblAlarm;
                    });

    const auto name = getActionName (false, isSheet);

    if (state == grblAlarm)
        return endWith (name + " stopped and the laser is off. Clear the device's alarm before the next job.");

    return state == grblIdle ? stopped (name) : stopNotConfirmed();
}

bool endLeftoverBeam (const KelvaneSerialLink& link, String& pending)
{
    String report;
    link.write ("M5\n");
    queryUntil (link, pending, {}, workPatienceMs,
                [&] (const String& line)
                {
                    report = line;
                    return true;
                });

    const auto state = parseGrblState (report);
    const auto feedAndPower = report.fromFirstOccurrenceOf ("|FS:", false, false);

    // A controller that holds takes no lines.
    if (state == grblHold && feedAndPower.fromFirstOccurrenceOf (",", false, false).getIntValue() > 0)
        stopGrblDevice (link, true, {});

    return state != grblUnknown && state != grblIdle;
}

Update KelvaneLaserFrame::stopGrblJob (const String& portText, bool isSheet)
{
    KelvaneSerialPort port;

    if (String error; ! port.openSerialPort (portText, error))
        return stopNotConfirmed (error);

    return stopGrblDevice (port.makeLink ([] { return false; }), isSheet, {});
}
