#include "engine/laser/workers/LaserDiscoveryWorker.h"

using namespace KelvaneLaserDiscovery;

LaserDiscoveryWorker::LaserDiscoveryWorker (std::function<void()> resultReady, Places placesToSearch)
    : onResultReady (std::move (resultReady))
    , places (std::move (placesToSearch))
    , thread (
          "Laser discovery", [this] (auto& request, auto& cancelled) { return serve (request, cancelled); }, {},
          Thread::Priority::normal)
{
}

void LaserDiscoveryWorker::post (Request request)
{
    cancel();
    thread.post (std::move (request));
}

void LaserDiscoveryWorker::cancel()
{
    // In this order, nothing can be stored for the old request after its result has been dropped.
    thread.cancel();
    takeResult();
}

std::optional<KelvaneLaserDiscovery::Result> LaserDiscoveryWorker::takeResult()
{
    const ScopedLock scoped (lock);
    return std::exchange (result, {});
}

LaserDiscoveryWorker::Ended LaserDiscoveryWorker::serve (const Request& request, const CancelCallback& cancelled)
{
    const auto handBack = [&] (const KelvaneLaserDiscovery::Result& latest)
    {
        {
            const ScopedLock scoped (lock);

            if (cancelled())
                return;

            result = latest;
        }

        onResultReady();
    };

    if (request.discover)
    {
        discoverLaserDevices (cancelled, handBack, request.connection == falconHttp ? request.endpoint : String(),
                              places);
        return {};
    }

    // What a killed program has left of a slow cut can end with the beam on, and then the next check ends that.
    for (KelvaneLaserDiscovery::Result latest; ! latest.finished && ! cancelled();)
    {
        const auto lastStatus = latest.status;
        latest = checkLaserDevice (request.connection, request.endpoint, cancelled);

        if (latest.status != lastStatus)
            handBack (latest);
    }

    return {};
}
