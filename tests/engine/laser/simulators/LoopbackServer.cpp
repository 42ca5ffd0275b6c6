#include "engine/laser/simulators/LoopbackServer.h"

namespace
{
/** Empty when the client goes before the request is whole. */
std::string readRequest (StreamingSocket& client)
{
    std::string request;

    for (auto size = std::string::npos; request.size() < size;)
    {
        char part[16384];
        const auto count = client.waitUntilReady (true, -1) > 0 ? client.read (part, sizeof (part), false) : 0;

        if (count <= 0)
            return {};

        request.append (part, (size_t) count);

        if (const auto end = request.find ("\r\n\r\n"); end != std::string::npos)
        {
            const auto length = String (request.substr (0, end)).fromFirstOccurrenceOf ("Content-Length:", false, true);
            size = end + 4 + (size_t) length.getIntValue();
        }
    }

    return request;
}
}

LoopbackServer::LoopbackServer (Handler handlerToUse)
    : Thread ("Loopback server")
    , handler (std::move (handlerToUse))
{
    if (! listener.createListener (0))
        throw std::runtime_error ("no free port");

    port = listener.getBoundPort();
    startThread();
}

LoopbackServer::~LoopbackServer() { stopThread (-1); }

void LoopbackServer::send (StreamingSocket& client, const std::string& bytes)
{
    client.write (bytes.data(), (int) bytes.size());
}

void LoopbackServer::stall (StreamingSocket& client) { client.waitUntilReady (true, -1); }

void LoopbackServer::run()
{
    while (! threadShouldExit())
        if (listener.waitUntilReady (true, 10) > 0)
            if (const std::unique_ptr<StreamingSocket> client { listener.waitForNextConnection() })
                if (const auto request = readRequest (*client); ! request.empty())
                    handler (request, *client);
}
