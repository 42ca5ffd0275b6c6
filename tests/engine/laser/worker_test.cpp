#include "engine/laser/LaserJobs.h"
#include "engine/laser/simulators/FalconOnLoopback.h"
#include "engine/laser/simulators/GrblOnTerminal.h"
#include "engine/laser/workers/LaserDiscoveryWorker.h"
#include "engine/laser/workers/LaserFrameWorker.h"
#include "engine/laser/workers/LaserPreviewWorker.h"
#include "support/TestLog.h"

#include <csignal>
#include <fcntl.h>
#include <future>
#include <termios.h>
#include <unistd.h>

// Real threads, terminals and sockets.

using KelvaneLaserFrame::Update;

namespace
{
class FrameWorker : public testing::Test
{
protected:
    FrameWorker()
    {
        forgetLaser (grbl.getPort());

        // The worst machine for a stop, and sheets that do not end by themselves.
        grbl.get()->laserMode = false;
        falcon.get()->sheetMs = 3600000;
    }

    LaserFrameWorker::Request makeRequest (LaserConnection connection) const
    {
        return { connection, connection == usbSerial ? grbl.getPort() : falcon.getEndpoint() };
    }

    void postSheet (LaserConnection connection, const char* speed = "1")
    {
        auto request = makeRequest (connection);
        request.program.action = LaserAction::sheet;
        request.sheetJob = std::make_unique<KelvaneLaserJob> (makeCutJob (makeBox (0, 0, 140, 140), 150, 150));
        request.sheetJob->setup.getCut().speed = speed;
        worker->post (std::move (request));
    }

    void postStop (LaserConnection connection)
    {
        auto request = makeRequest (connection);
        request.stopOnly = true;
        request.program.action = LaserAction::sheet;
        worker->post (std::move (request));
    }

    void postFrame()
    {
        auto request = makeRequest (usbSerial);
        request.program = buildFrame();
        worker->post (std::move (request));
    }

    /** What the head has gone round since the last call, on the bed. */
    Rectangle<double> takeWorkedArea()
    {
        const auto places = std::exchange (grbl.get()->feedTargets, {});
        return Rectangle<double>::findAreaContainingPoints (places.data(), (int) places.size());
    }

    bool isBeamOn() { return grbl.get()->isBeamOn() || falcon.get()->isBeamOn(); }

    void lightBeam (LaserConnection connection)
    {
        postSheet (connection);
        ASSERT_TRUE (eventually ([this] { return isBeamOn(); }));
    }

    Update waitForEnd()
    {
        Update last;
        EXPECT_TRUE (eventually ([&] { return (last = worker->takeUpdate().value_or (last)).done; }));
        return last;
    }

    GrblOnTerminal grbl;
    FalconOnLoopback falcon;
    std::unique_ptr<LaserFrameWorker> worker = std::make_unique<LaserFrameWorker> ([] {});
};

/** A controller out of laser mode, and a worker that cuts on it for minutes. */
struct BusyMachine
{
    BusyMachine()
    {
        forgetLaser (grbl.getPort());
        grbl.get()->laserMode = false;
        LaserFrameWorker::Request request { usbSerial, grbl.getPort() };
        request.program.action = LaserAction::sheet;
        request.sheetJob = std::make_unique<KelvaneLaserJob> (makeSmallJob());
        request.sheetJob->setup.getCut().passes = "100";
        worker->post (std::move (request));
    }

    GrblOnTerminal grbl;
    std::unique_ptr<LaserFrameWorker> worker = std::make_unique<LaserFrameWorker> ([] {});
};

using BusyMachines = std::deque<BusyMachine>;

/** Started one after the other, so that one event meets the job at 50 moments. */
BusyMachines startMachines()
{
    BusyMachines machines;

    for (; machines.size() < 50; Thread::sleep (60))
        machines.emplace_back();

    for (auto& machine : machines)
        EXPECT_TRUE (eventually ([&] { return ! machine.grbl.get()->executed.isEmpty(); }));

    return machines;
}

void expectAllStopped (BusyMachines& machines)
{
    for (auto& machine : machines)
    {
        const auto device = machine.grbl.get();
        EXPECT_FALSE (device->isBeamOn());
        EXPECT_TRUE (device->isAtRest());
        EXPECT_FALSE (device->hasOverflowed);
    }
}

std::atomic<bool> hasProgramEnded { false };
}

// Closing and hiding the dialog come down to the Stop that the stream's own tests sweep.
TEST (FrameWorkerAtEveryMoment, DeletingItStopsTheDevice)
{
    auto machines = startMachines();
    std::vector<std::future<void>> deletions;

    for (auto& machine : machines)
        deletions.push_back (std::async (std::launch::async, [&] { machine.worker = nullptr; }));

    deletions.clear();
    expectAllStopped (machines);
}

TEST (FrameWorkerAtEveryMoment, ASignalEndsTheProgramOnlyAfterTheStop)
{
    const auto usual = std::signal (SIGTERM, [] (int) { hasProgramEnded = true; });
    auto machines = startMachines();
    std::raise (SIGTERM);
    EXPECT_TRUE (eventually ([] { return hasProgramEnded.exchange (false); }));
    expectAllStopped (machines);

    for (auto& machine : machines)
        EXPECT_TRUE (machine.worker->takeUpdate().value_or (Update()).status.startsWith ("Sheet stopped"));

    machines.clear();
    std::signal (SIGTERM, usual);
}

TEST_F (FrameWorker, CutsASheetOnEitherDevice)
{
    grbl.get()->speedUp = 100;
    postSheet (usbSerial, "3000");
    EXPECT_EQ (waitForEnd().status, "Sheet finished. Device is idle.");
    EXPECT_NEAR (grbl.get()->burntMM, 560, 1e-6);

    falcon.get()->sheetMs = 1;
    postSheet (falconHttp);
    EXPECT_EQ (waitForEnd().status,
               "Sheet finished. Tray lowered 50.8 mm. Device is idle. Press AutoFocus before the next sheet.");
    EXPECT_TRUE (falcon.get()->uploaded.contains ("G1 X140.000 Y140.000 S500 F1.00\n"));
}

TEST_F (FrameWorker, ASheetIsBurntWhereTheFrameWentOrTheUserIsTold)
{
    auto portName = grbl.getPort();
    const auto check = [&]
    { return KelvaneLaserDiscovery::checkLaserDevice (usbSerial, portName, [] { return false; }).status; };
    const auto replug = [this] { grbl.unplug(), grbl.plugIn(); };
    const auto openElsewhere = [this] (tcflag_t hangUp)
    {
        const auto port = open (grbl.getPort().toRawUTF8(), O_RDWR | O_NOCTTY);
        termios settings {};
        tcgetattr (port, &settings);
        settings.c_cflag = (settings.c_cflag & ~(tcflag_t) HUPCL) | hangUp;
        tcsetattr (port, TCSANOW, &settings);
        close (port);
        Thread::sleep (500);
    };
    const TemporaryFile otherName;
    const auto rename = [&]
    {
        const File before (grbl.getPort());
        before.getLinkedTarget().createSymbolicLink (otherName.getFile(), true);
        before.deleteFile();
        portName = otherName.getFile().getFullPathName();
    };
    const auto cut = [&]
    {
        auto request = makeRequest (usbSerial);
        request.endpoint = portName;
        request.program.action = LaserAction::sheet;
        request.sheetJob = std::make_unique<KelvaneLaserJob> (makeCutJob (makeBox (0, 0, 40, 30), 40, 30));
        worker->post (std::move (request));
    };
    const auto sendHeadAway = [&]
    {
        grbl.get()->receive ("G0 X50 Y50\n");
        EXPECT_TRUE (eventually ([&] { return grbl.get()->isAtRest(); }));
        EXPECT_TRUE (check().startsWith ("Verified"));
    };

    grbl.get()->bootMs = 300;
    grbl.get()->speedUp = 100;
    ASSERT_TRUE (check().startsWith ("Verified"));
    postFrame();
    EXPECT_EQ (waitForEnd().status, "Frame finished. Device is idle.");
    const auto framed = takeWorkedArea();
    EXPECT_EQ (framed, Rectangle<double> (55, 60, 40, 30));

    // Each restarts the board, or makes the next opening do it.
    const std::function<void()> events[] = { replug,
                                             [&] { replug(), check(); },
                                             [&] { replug(), openElsewhere (0); },
                                             [&] { openElsewhere (HUPCL); },
                                             [&] { replug(), postStop (usbSerial), waitForEnd(); },
                                             [&] { replug(), rename(), check(); } };

    for (auto& event : events)
    {
        SCOPED_TRACE (&event - events);
        sendHeadAway();
        event();
        cut();
        const auto told = waitForEnd();
        EXPECT_TRUE (told.status.startsWith ("The controller may have restarted")) << told.status;
        EXPECT_TRUE (told.prepareFailed && ! told.stopUnconfirmed);
        EXPECT_TRUE (takeWorkedArea().isEmpty());

        grbl.get()->zero = {}; // pushed there by hand
        cut();
        EXPECT_EQ (waitForEnd().status, "Sheet finished. Device is idle.");
        EXPECT_EQ (takeWorkedArea(), framed);
    }

    // After a job the head stands where a restart changes nothing.
    grbl.restartsAtEveryOpening = true;

    for (int sheet = 0; sheet < 2; ++sheet)
    {
        cut();
        EXPECT_EQ (waitForEnd().status, "Sheet finished. Device is idle.");
        EXPECT_EQ (takeWorkedArea(), framed);
    }
}

TEST (DiscoveryWorker, EndsTheBeamThatASlowCutOfAKilledProgramLeavesOn)
{
    GrblOnTerminal grbl;
    grbl.get()->laserMode = false;
    grbl.get()->receive ("M4 S0\nG1 X40 S500 F600\n");

    LaserDiscoveryWorker discovery ([] {});
    discovery.post ({ false, usbSerial, grbl.getPort() });
    StringArray told;

    const auto takeResult = [&]
    {
        const auto result = discovery.takeResult();
        told.add (result ? result->status : String());
        return result && result->finished;
    };

    ASSERT_TRUE (eventually (takeResult));
    told.removeEmptyStrings();
    EXPECT_EQ (told[0], "The machine is at work. It is checked again when it has finished.");
    EXPECT_TRUE (told[1].startsWith ("Verified")) << told[1];
    EXPECT_FALSE (grbl.get()->isBeamOn());
    EXPECT_NEAR (grbl.get()->burntMM, 40, 1e-6);
}

TEST_F (FrameWorker, StopsWithoutItsOwnerAndWhenDeleted)
{
    for (LaserConnection connection : { usbSerial, falconHttp })
    {
        lightBeam (connection);
        worker->requestStop();
        EXPECT_TRUE (eventually ([this] { return ! isBeamOn(); }));
        EXPECT_EQ (waitForEnd().status,
                   "Sheet stopped. Device is idle." + (connection == usbSerial ? doNotPushText : String()));

        lightBeam (connection);
        worker = std::make_unique<LaserFrameWorker> ([] {});
        EXPECT_FALSE (isBeamOn());
    }
}

TEST_F (FrameWorker, StopsTheDeviceWhenMemoryRunsOut)
{
    std::atomic<bool> isMemoryShort { false };
    worker = std::make_unique<LaserFrameWorker> (
        [&]
        {
            if (isMemoryShort.exchange (false))
                throw std::bad_alloc();
        });

    for (LaserConnection connection : { usbSerial, falconHttp })
    {
        lightBeam (connection);
        isMemoryShort = true;
        EXPECT_TRUE (waitForEnd().status.startsWith ("Sheet ran out of memory. Sheet stopped. Device is idle."));
        EXPECT_FALSE (isBeamOn());
    }
}

TEST_F (FrameWorker, AStopIsTriedAgainAfterUnpluggingEvenIfTheWorkerGoesAtOnce)
{
    lightBeam (usbSerial);
    grbl.unplug();
    EXPECT_EQ (waitForEnd().status, "Sheet lost the USB connection. " + unconfirmedText);

    postStop (usbSerial);
    const auto second = waitForEnd();
    EXPECT_EQ (second.status, "Stop could not be confirmed. Cannot open USB port. Close other laser apps and check the "
                              "cable. Use the device's Stop control; you can retry Stop here.");
    EXPECT_TRUE (second.stopUnconfirmed);
    EXPECT_TRUE (isBeamOn());

    grbl.plugIn();
    worker = std::make_unique<LaserFrameWorker> ([] {});
    postStop (usbSerial);
    worker = nullptr;
    EXPECT_FALSE (isBeamOn());
}

TEST_F (FrameWorker, ASecondStopWaitsForAStartThatIsStillOnItsWay)
{
    postStop (falconHttp);
    EXPECT_TRUE (eventually ([this] { return falcon.get()->count ("/work/stop") > 0; }));
    falcon.get()->answer ("/work/start", {});
    EXPECT_EQ (waitForEnd().status, "Sheet stopped. Device is idle.");
    EXPECT_FALSE (falcon.get()->isAtWork());
}

TEST_F (FrameWorker, AnUnconfirmedStopIsToldInTheTerminalAndKeepsTheProgramAwake)
{
    static std::atomic<int> suspensions;
    const auto usual = std::signal (SIGTSTP, [] (int) { ++suspensions; });
    const TestLog log;

    falcon.get()->ignoresStop = true;
    lightBeam (falconHttp);
    std::raise (SIGTSTP);
    EXPECT_TRUE (waitForEnd().stopUnconfirmed);
    worker = nullptr;
    EXPECT_EQ (log.count ("The laser did not confirm the stop.*"), 1);
    EXPECT_EQ (suspensions, 0);
    std::signal (SIGTSTP, usual);
}

TEST_F (FrameWorker, ASheetThatIsNotPreparedNeverReachesTheDevice)
{
    postSheet (falconHttp, "0.01");
    auto last = waitForEnd();
    EXPECT_EQ (last.status, "This job exceeds the 12-hour processing limit. Reduce passes or split the work.");
    EXPECT_TRUE (last.prepareFailed);

    LaserFrameWorker* stopping = nullptr;
    worker = std::make_unique<LaserFrameWorker> ([&] { stopping->requestStop(); });
    stopping = worker.get();
    postSheet (falconHttp);
    last = waitForEnd();
    EXPECT_EQ (last.status, "Job preparation canceled.");
    EXPECT_FALSE (last.prepareFailed);
    EXPECT_TRUE (falcon.get()->requests.isEmpty());
    worker = nullptr;
}

TEST_F (FrameWorker, PostingStoppingAndDeletingAtRandomLeavesEveryBeamOff)
{
    Random random (14);
    grbl.get()->speedUp = 100;

    for (int round = 0; round < 30; ++round)
    {
        const LaserConnection connection = random.nextBool() ? usbSerial : falconHttp;

        for (int step = random.nextInt (4); step >= 0; --step)
        {
            random.nextInt (5) == 0 ? postStop (connection) : postSheet (connection);
            Thread::sleep (random.nextInt (connection == usbSerial ? 300 : 10));

            if (random.nextBool())
                worker->requestStop();

            worker->takeUpdate();
        }

        worker = std::make_unique<LaserFrameWorker> ([] {});
        ASSERT_TRUE (eventually ([this] { return ! isBeamOn() && ! falcon.get()->isAtWork(); })) << round;
    }

    EXPECT_FALSE (grbl.get()->hasOverflowed);
}

TEST (LaserWorkers, OnlyTheNewestRequestIsAnswered)
{
    const FalconOnLoopback falcon;
    Random random (15);

    for (int round = 0; round < 40; ++round)
    {
        LaserDiscoveryWorker discovery ([] {}, { File ("/nonexistent"), 0, 60000 });
        const auto preview = startLaserPreviewWorker ([] {});
        KelvaneLaserPreviewRequest request;

        for (int step = random.nextInt (6); step >= 0; --step)
        {
            discovery.post ({ random.nextBool(), falconHttp, falcon.getEndpoint() });
            request.storedResult.pieces = step + 1;
            preview->post (request);
            Thread::sleep (random.nextInt (3));

            if (random.nextBool())
            {
                discovery.cancel();
                Thread::sleep (random.nextInt (3));
                EXPECT_FALSE (discovery.takeResult());
            }
        }

        if (random.nextBool())
            continue; // deleted in the middle of their work

        discovery.post ({ false, tcp });
        std::optional<KelvaneLaserDiscovery::Result> found;
        ASSERT_TRUE (eventually ([&] { return (found = discovery.takeResult()).has_value(); }));
        EXPECT_TRUE (found->status.startsWith ("TCP identification"));

        std::unique_ptr<KelvaneSheetResult> built;
        ASSERT_TRUE (eventually ([&] { return (built = preview->takeResult()) != nullptr; }));
        EXPECT_EQ (built->pieces, 1);
    }
}
