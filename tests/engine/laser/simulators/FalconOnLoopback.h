#pragma once

#include "engine/laser/simulators/Locked.h"
#include "engine/laser/simulators/LoopbackServer.h"
#include "engine/laser/simulators/SimulatedFalcon.h"

/** A simulated Falcon in real time, at a port of this machine. A job lasts at least until the device has been asked for
    its state once, however slow the asker is. */
class FalconOnLoopback
{
public:
    FalconOnLoopback();

    String getEndpoint() const { return server.getEndpoint(); }

    Locked<SimulatedFalcon> get() { return { device, mutex }; }

    /** One datagram to that port; the sender may be any address that begins with 127. */
    void announce (int toPort = 12345, const String& sender = "127.0.0.1") const;

    /** While false, requests do not reach the device and their connections are closed. */
    std::atomic<bool> isReachable { true };

private:
    void serve (const std::string& request, StreamingSocket&);

    std::mutex mutex; // guards the device and its time
    SimulatedFalcon device;
    double lastRequestMs = Time::getMillisecondCounterHiRes();
    LoopbackServer server;
};
