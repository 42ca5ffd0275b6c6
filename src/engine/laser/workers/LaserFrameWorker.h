#pragma once

#include "engine/laser/job/KelvaneLaserJob.h"
#include "engine/laser/links/KelvaneLaserDeviceInfo.h"
#include "engine/laser/links/KelvaneLaserFrame.h"
#include "framework/platform/ProgramEndDelay.h"

#include <optional>

/** Runs one device action at a time on a thread of its own, which never waits for its owner: a job is fed and stopped
    however busy the window is. A signal or a logout stops the action too, and ends or suspends the program only after
    that. Post the next request when the last record of the one before has been taken. */
class LaserFrameWorker : private Thread
{
public:
    struct Request
    {
        LaserConnection connection = falconHttp;
        String endpoint;
        KelvaneGcodeProgram program;               // complete for a frame; of all else only its action counts
        bool stopOnly = false;                     // only stop that action, which ended without a confirmed stop
        std::unique_ptr<KelvaneLaserJob> sheetJob; // its program is built first
    };

    /** @param updateReady  called on the worker's thread */
    explicit LaserFrameWorker (std::function<void()> updateReady);

    /** Stops the device first, and waits for that: some 4 s when it does not answer. */
    ~LaserFrameWorker() override;

    /** Takes the place of a request that has not begun. */
    void post (Request);

    /** Ends the action that runs or waits. Never blocks. */
    void requestStop() { stopRequested = true; }

    /** The latest record, once. */
    std::optional<KelvaneLaserFrame::Update> takeUpdate();

private:
    void run() override;
    std::optional<Request> takeRequest();
    void serve (Request&);
    void act (Request&);
    bool prepareSheet (Request&);
    void report (const KelvaneLaserFrame::Update&);

    const std::function<void()> onUpdateReady;
    const CancelCallback cancelled = [this]
    { return stopRequested || threadShouldExit() || ProgramEndDelay::isEndWaiting(); };
    std::atomic<bool> stopRequested { false };

    CriticalSection lock; // guards what follows
    std::optional<Request> waiting;
    std::optional<KelvaneLaserFrame::Update> update;
};
