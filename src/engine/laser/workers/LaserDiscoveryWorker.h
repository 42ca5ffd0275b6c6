#pragma once

#include "engine/laser/links/KelvaneLaserDiscovery.h"
#include "framework/core/NewestRequestWorker.h"

#include <optional>

/** Searches for devices, or checks one, on a thread of its own. A search has results before it ends; whatever belongs
    to an older request is never handed out. Posting and cancelling are for one thread. */
class LaserDiscoveryWorker
{
public:
    struct Request
    {
        bool discover = false; // else the endpoint is checked
        LaserConnection connection = usbSerial;
        String endpoint;
    };

    /** @param resultReady  called on the worker's thread */
    explicit LaserDiscoveryWorker (std::function<void()> resultReady, KelvaneLaserDiscovery::Places = {});

    void post (Request);
    void cancel();

    /** The latest result, once. */
    std::optional<KelvaneLaserDiscovery::Result> takeResult();

private:
    struct Ended
    {
    };

    Ended serve (const Request&, const CancelCallback&);

    const std::function<void()> onResultReady;
    const KelvaneLaserDiscovery::Places places;

    CriticalSection lock; // guards the result
    std::optional<KelvaneLaserDiscovery::Result> result;

    NewestRequestWorker<Request, Ended> thread;
};
