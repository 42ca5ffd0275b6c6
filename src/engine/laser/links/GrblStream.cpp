#include "engine/laser/links/GrblStream.h"

#include "engine/laser/links/KelvaneLaserDeviceInfo.h"

#include <deque>

using namespace KelvaneLaserFrame;

namespace
{
constexpr size_t mostBytesInFlight = 120; // of the controller's 128
constexpr double frameTimeLimitMs = 180000, longestSilenceMs = 10000;
constexpr int drainMs = 150, statePatienceMs = 2200, stateReadMs = 50;
constexpr int busyQueryPeriodMs = 500, endQueryPeriodMs = 250, streamReadMs = 20, pauseMs = 10;
constexpr auto movedZeroText =
    "The controller has restarted and takes the head's present place as its zero. Nothing has moved. Push the head "
    "by hand to the bed's top left corner, then start again."; // moved under power, it leaves the zero behind
constexpr auto restartedText = "The device reset unexpectedly. ";
constexpr int idleReportsForEnd = 2, idleReportsForRecovery = 10, mostRecoveries = 8;

/** Each with its line feed; no comments. */
StringArray listLinesToSend (const String& text)
{
    StringArray lines;

    for (auto& raw : StringArray::fromLines (text))
        if (const auto line = raw.trim(); line.isNotEmpty() && ! line.startsWithChar (';'))
            lines.add (line + "\n");

    return lines;
}

/** One job on one controller. The controller says "ok" for each line that it has taken out of its receive buffer, so
    the bytes of the lines without one are what may still be in there. */
class GrblStream
{
public:
    GrblStream (const KelvaneGcodeProgram& programToRun, const CancelCallback& cancelToAsk, const Report& reportToCall,
                const KelvaneSerialLink& linkToUse, GrblZero& zeroToWatch, const KelvaneLaserClock& clockToUse)
        : program (programToRun)
        , cancel (cancelToAsk)
        , report (reportToCall)
        , link (linkToUse)
        , zero (zeroToWatch)
        , clock (clockToUse)
    {
    }

    /** Gives the last record. */
    Update run()
    {
        if (! program.isRunnable())
            return nothingToRun();

        report ({ "Checking the USB GRBL device and idle state..." });
        auto obstacle = checkIdentity();

        if (obstacle.isEmpty() && ! cancel())
            obstacle = checkIdle();

        if (cancel())
            return canceledBeforeMotion (name);

        if (hasZeroMoved && ! zero.isMoveTold.exchange (true))
        {
            zero.mayHaveMoved = false;
            auto told = endWith (movedZeroText);
            told.prepareFailed = true;
            return told;
        }

        if (obstacle.isNotEmpty())
            return endWith (obstacle);

        if (stream())
            return finished (name);

        return afterFailure (failure, stopGrblDevice (link, program.isSheet, clock));
    }

private:
    // The checks give an empty text, or why nothing can be started.

    String checkIdentity()
    {
        // Only the start of a line is kept: it may be that of the banner.
        if (! readGrblLines (link, pending, drainMs, [this] (auto& line) { noteRestart (line); }))
            return name + " could not read from the USB port.";

        const auto answer = askGrblIdentity (link, pending, cancel, clock);
        KelvaneLaserDeviceInfo device;
        const bool isIdentified = identifyGrblDevice (answer.text, device);

        // A cancel or a slow start can hide the banner, or what it means, from this run; the next one finds it out.
        if (answer.hasRestarted || ! isIdentified)
            zero.mayHaveMoved = true;

        hasZeroMoved |= answer.hasRestarted;

        if (answer.portFailed)
            return lostConnection;

        if (! isIdentified)
            return name + " requires a verified GRBL device at this port. No identity was received at 115200 baud.";

        // The "ok" of a second answer must be here before the job begins, or it would count for a line of the job.
        if (answer.hasRestarted)
            clock.sleepSteps (3, cancel);

        return {};
    }

    String checkIdle()
    {
        if (! link.write ("?"))
            return lostConnection;

        int state = grblUnknown;
        bool isZeroHidden = false;

        const auto takeState = [&] (const String& line)
        {
            noteRestart (line);
            const auto told = parseGrblState (line);

            if (told == grblUnknown)
                return;

            state = told;
            isZeroHidden = zero.mayHaveMoved && hidesGrblZero (line);

            // One question at a time: answers that arrive during the job would tell of a controller without work.
            if (isZeroHidden)
                link.write ("?");
        };

        for (const auto askedMs = clock.now();
             (state == grblUnknown || isZeroHidden) && ! cancel() && clock.now() - askedMs < statePatienceMs;
             clock.sleep (pauseMs))
            if (! readGrblLines (link, pending, stateReadMs, takeState))
                return lostConnection;

        if (state == grblDoor)
            return "Close the device's cover, then try again.";

        if (state != grblIdle)
            return grblNotIdleText;

        return {};
    }

    void noteRestart (const String& line)
    {
        if (isGrblBanner (line))
            hasZeroMoved = zero.mayHaveMoved = true;
        else if (zero.mayHaveMoved && standsAtGrblZero (line))
            hasZeroMoved = true;
    }

    /** False when the device has to be stopped. */
    bool stream()
    {
        zero.isMoveTold = false;
        zero.mayHaveMoved = true;
        lines = listLinesToSend (program.text);
        reportPhase();
        startMs = activityMs = clock.now();
        progressMs = queryMs = startMs - progressPeriodMs;

        for (; ! cancel(); clock.sleep (pauseMs))
        {
            if (clock.now() - startMs >= (program.isSheet ? sheetTimeLimitMs : frameTimeLimitMs))
                return fail (name + " exceeded the time limit. ");

            const bool wasHolding = holding;

            if (! fillBuffer() || ! queryStatus()
                || ! readGrblLines (link, pending, streamReadMs, [this] (auto& line) { handleGrblLine (line); }))
                return fail (lostConnection + " ");

            if (holding != wasHolding)
                reportPhase();

            if (failure.isNotEmpty())
                return false;

            if (isAllAcknowledged() && idleAfterDone >= idleReportsForEnd)
            {
                zero.mayHaveMoved = ! isHeadAtZero;
                return true;
            }

            if (clock.now() - activityMs > longestSilenceMs)
                return fail (name + " status failed or the device stopped responding. ");

            reportProgress();
        }

        return false;
    }

    bool fillBuffer()
    {
        for (; next < lines.size(); ++next)
        {
            const auto bytes = lines[next].getNumBytesAsUTF8();

            if (bytesInFlight > 0 && bytesInFlight + bytes > mostBytesInFlight)
                break;

            if (! link.write (lines[next]))
                return false;

            inFlight.push_back (bytes);
            bytesInFlight += bytes;
        }

        return true;
    }

    bool queryStatus()
    {
        if (clock.now() - queryMs < (isAllAcknowledged() ? endQueryPeriodMs : busyQueryPeriodMs))
            return true;

        queryMs = clock.now();
        return link.write ("?");
    }

    void handleGrblLine (const String& line)
    {
        if (line == "ok")
            acknowledge();
        else if (line.startsWith ("error:"))
            fail (name + " was rejected by the device (" + line + "). ");
        else if (line.startsWith ("ALARM:"))
            fail (name + " raised a device alarm (" + line + "). ");
        else if (isGrblBanner (line))
            fail (restartedText);
        else if (const auto state = parseGrblState (line); state != grblUnknown)
        {
            isHeadAtZero = standsAtGrblZero (line);
            handleState (state);
        }
    }

    void acknowledge()
    {
        activityMs = clock.now();

        if (inFlight.empty())
            return;

        bytesInFlight -= inFlight.front();
        inFlight.pop_front();
        ++acknowledged;

        // Between very short moves a controller is idle most of the time. Taking that for lost data would write its
        // full buffer off and overrun it.
        idleWhilePending = 0;
    }

    void handleState (int state)
    {
        activityMs = clock.now();

        if (state == grblAlarm || state == grblDoor)
        {
            fail (state == grblAlarm ? name + " status reported a device alarm. " : "The device's cover was opened. ");
            return;
        }

        holding = state == grblHold;

        if (state != grblIdle)
            idleWhilePending = 0;
        else if (! isAllAcknowledged() && ++idleWhilePending >= idleReportsForRecovery && failure.isEmpty())
            recover();

        if (isAllAcknowledged())
            idleAfterDone = state == grblIdle ? idleAfterDone + 1 : 0;
    }

    /** The controller waits for lines, and we wait for its "ok": takes those as lost. */
    void recover()
    {
        // The job never goes there, so it was a restart whose banner was lost. All that followed would be burnt beside
        // it.
        if (isHeadAtZero && (program.x > 0 || program.y > 0))
        {
            fail (restartedText);
            return;
        }

        if (recoveries >= mostRecoveries || next <= lastRecoveryLine)
        {
            fail (name + " went idle before the job finished - the USB link lost data. ");
            return;
        }

        ++recoveries;
        lastRecoveryLine = acknowledged = next;
        inFlight.clear();
        bytesInFlight = 0;
        idleWhilePending = 0;

        // It may be the last lines themselves that were lost, and with them the command that ends the beam.
        if (next == lines.size())
            lines.add ("M5\n");

        report ({ name + " recovered the USB link and is continuing." });
    }

    void reportPhase() const
    {
        report ({ holding           ? "The device paused the job (feed hold). Resume it on the device, or press Stop."
                  : program.isSheet ? processingText
                                    : framingText });
    }

    void reportProgress()
    {
        if (! program.isSheet || holding || clock.now() - progressMs < progressPeriodMs)
            return;

        progressMs = clock.now();
        auto update = estimateProgress (program, progressMs - startMs);

        if (! lines.isEmpty())
        {
            const auto lineShare = jmin ((acknowledged + 1.0) / lines.size(), highestProgress);
            update.progress = update.progress < 0 ? lineShare : jmin (update.progress, lineShare);
        }

        report (update);
    }

    bool isAllAcknowledged() const { return acknowledged >= lines.size(); }

    /** Only the first failure is told. */
    bool fail (const String& text)
    {
        if (failure.isEmpty())
            failure = text;

        return false;
    }

    const KelvaneGcodeProgram& program;
    const CancelCallback& cancel;
    const Report& report;
    const KelvaneSerialLink& link;
    GrblZero& zero;
    const KelvaneLaserClock& clock;
    const String name = getActionName (false, program.isSheet);
    const String lostConnection = name + " lost the USB connection.";

    StringArray lines;
    int next = 0, acknowledged = 0;
    std::deque<size_t> inFlight; // the sizes of the lines without an "ok", oldest first
    size_t bytesInFlight = 0;
    String pending, failure;

    bool hasZeroMoved = false, isHeadAtZero = false;
    bool holding = false;
    int idleWhilePending = 0, idleAfterDone = 0; // status reports in a row
    int recoveries = 0, lastRecoveryLine = -1;
    double startMs = 0, activityMs = 0, progressMs = 0, queryMs = 0;
};
}

void streamGrblJob (const KelvaneGcodeProgram& program, const CancelCallback& cancel, const Report& report,
                    const KelvaneSerialLink& link, GrblZero& zero, const KelvaneLaserClock& clock)
{
    report (GrblStream (program, cancel, report, link, zero, clock).run());
}

void KelvaneLaserFrame::runGrblJob (const String& portText, const KelvaneGcodeProgram& program,
                                    const CancelCallback& cancel, const Report& report)
{
    // Even opening the port can restart a board.
    if (! program.isRunnable())
        return report (nothingToRun());

    KelvaneSerialPort port;

    if (String error; ! port.openSerialPort (portText, error))
        return report (endWith (error));

    const auto closeAndReport = [&] (const Update& update)
    {
        if (update.done)
            port.closeSerialPort();

        report (update);
    };

    streamGrblJob (program, cancel, closeAndReport, port.makeLink (cancel), GrblZero::of (portText), {});
}
