#pragma once

#include "framework/core/toolkit.h"

/** Takes HTTP requests on a free port of this machine, one after the other, and lets a test answer them byte by byte.
 */
class LoopbackServer : private Thread
{
public:
    /** Runs on the server's thread with all bytes of a request. The connection is closed afterwards. */
    using Handler = std::function<void (const std::string& request, StreamingSocket&)>;

    explicit LoopbackServer (Handler);
    ~LoopbackServer() override;

    int getPort() const { return port; }
    String getEndpoint() const { return "127.0.0.1:" + String (port); }

    static void send (StreamingSocket&, const std::string& bytes);

    /** Says nothing until the client gives up. */
    static void stall (StreamingSocket&);

private:
    void run() override;

    const Handler handler;
    StreamingSocket listener;
    int port = 0;
};
