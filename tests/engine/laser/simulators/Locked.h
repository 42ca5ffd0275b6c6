#pragma once

#include <mutex>

/** A simulated device, which stands still while this lives: `grbl.get()->isBeamOn()`. */
template <class Device>
class Locked
{
public:
    Locked (Device& deviceToUse, std::mutex& mutex)
        : device (deviceToUse)
        , lock (mutex)
    {
    }

    Device* operator->() const { return &device; }

private:
    Device& device;
    std::unique_lock<std::mutex> lock;
};
