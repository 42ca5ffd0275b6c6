#include "engine/laser/simulators/FalconOnLoopback.h"

FalconOnLoopback::FalconOnLoopback()
    : server ([this] (auto& request, auto& client) { serve (request, client); })
{
    get()->startDelayMs = 0;
}

void FalconOnLoopback::announce (int toPort, const String& sender) const
{
    const auto text = R"({"devName":"cv_laser_A1C","port":)" + std::to_string (server.getPort()) + "}";
    DatagramSocket socket;
    socket.bindToPort (0, sender);
    socket.write ("127.0.0.1", toPort, text.data(), (int) text.size());
}

void FalconOnLoopback::serve (const std::string& request, StreamingSocket& client)
{
    if (! isReachable)
        return;

    const auto pathStart = request.find (' ') + 1;
    const auto path = request.substr (pathStart, request.find (' ', pathStart) - pathStart);
    std::string reply;

    {
        const std::lock_guard lock (mutex);
        const auto nowMs = Time::getMillisecondCounterHiRes();
        const auto passedMs = roundToInt (nowMs - std::exchange (lastRequestMs, nowMs));

        // The time before a request passes after it, so the first request after a start always finds the device busy.
        const bool wasAtWork = device.isAtWork();
        reply = device.answer (path, request.substr (request.find ("\r\n\r\n") + 4)).toStdString();

        if (wasAtWork)
            device.advance (passedMs);
    }

    LoopbackServer::send (client,
                          "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string (reply.size()) + "\r\n\r\n" + reply);
}
