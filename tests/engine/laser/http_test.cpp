#include "engine/laser/LaserJobs.h"
#include "engine/laser/links/DeviceEndpoint.h"
#include "engine/laser/links/HttpClient.h"
#include "engine/laser/links/HttpResponse.h"
#include "engine/laser/simulators/LoopbackServer.h"

#include <future>

namespace
{
const std::string ok = "HTTP/1.1 200 OK\r\n", chunked = ok + "Transfer-Encoding: Chunked\r\n\r\n";
const String tooLarge = "Device response exceeds the size limit.";

/** The body, or the error. */
String fetch (const LoopbackServer& server, const CancelCallback& cancel = never)
{
    String error ("stale");
    const auto body = falconRequest (server.getEndpoint(), "/work/probe", {}, false, cancel, error);
    EXPECT_TRUE (body.isEmpty() || error.isEmpty());
    return body + error;
}
}

TEST (Http, Endpoints)
{
    EXPECT_EQ (normaliseDeviceEndpoint ("HTTP://192.168.1.20:81/"), "192.168.1.20:81");
    EXPECT_EQ (normaliseDeviceEndpoint (" 223.0.255.1 "), "223.0.255.1:8080");

    for (auto* text : { "", "192.168.01.20", "0.1.2.3", "224.0.0.1", "1.2.3", "1.2.3.4.", "1..3.4", "1.2.3.256",
                        "1.2.3.4:", ":80", "1.2.3.4:0", "1.2.3.4:65536", "1.2.3.4:000080", "1.2.3.4:80:1", "1.2.3.4//",
                        "localhost", "1.2.3.4:80\r\nX: y" })
        EXPECT_EQ (normaliseDeviceEndpoint (text), "") << text;
}

TEST (Http, RequestsByteForByte)
{
    std::promise<std::string> first, second;
    const LoopbackServer server (
        [&] (auto& request, auto& client)
        {
            (request[0] == 'G' ? first : second).set_value (request);
            LoopbackServer::send (client, ok + "\r\n");
        });

    const auto head = " HTTP/1.0\r\nHost: " + server.getEndpoint().toStdString()
                      + "\r\nConnection: close\r\nAccept: application/json\r\n";
    const auto largest = String::repeatedString ("G1 X100\n", 1024 * 1024);
    String error;

    falconRequest (server.getEndpoint(), "/work/probe", {}, false, never, error);
    EXPECT_EQ (first.get_future().get(), "GET /work/probe" + head + "\r\n");

    falconRequest (server.getEndpoint(), "/work/Jog", "{}", true, never, error);
    EXPECT_EQ (std::exchange (second, {}).get_future().get(),
               "POST /work/Jog" + head + "Content-Type: application/json\r\nContent-Length: 2\r\n\r\n{}");

    falconRequest (server.getEndpoint(), "/up", largest, true, never, error);
    EXPECT_TRUE (second.get_future().get()
                 == "POST /up" + head + "Content-Type: application/octet-stream\r\nContent-Length: 8388608\r\n\r\n"
                        + largest.toStdString());

    falconRequest (server.getEndpoint(), "/up", largest + "x", true, never, error);
    EXPECT_EQ (error, "Laser file exceeds the 8 MiB size limit.");
    falconRequest ("falcon", "/up", {}, false, never, error);
    EXPECT_EQ (error, "Enter a valid Falcon IPv4 address.");
}

TEST (Http, EveryKindOfReply)
{
    const std::string most (32768, 'x');

    const std::pair<std::string, String> cases[] = {
        { "HTTP/1.0 200 \r\n\r\nbody", "body" },
        { ok + "content-LENGTH: 2\r\nContent-Encoding: Identity\r\nodd\r\n\r\nbody", "bo" },
        { ok + "Content-Length: 32768\r\n\r\n" + most, most },
        { ok + "\r\n" + std::string ("a\0\xff", 3), String (L"a\u00ff") },
        { chunked + "2;x=1\r\nbo\r\nA\r\ndy34567890\r\n0\r\nTrailer: 1\r\n\r\n", "body34567890" },
        { "", "Invalid HTTP headers." },
        { most, "Invalid HTTP headers." },
        { "HTTP/1.1 302 Found\r\n\r\n", "Device did not return HTTP 200." },
        { "HTTP/1.1 2000 OK\r\n\r\n", "Device did not return HTTP 200." },
        { ok + "Content-Length: 32769\r\n\r\n", tooLarge },
        { ok + "\r\n" + most + "x", tooLarge },
        { ok + "\r\n" + most + most + most, tooLarge },
        { chunked + "FFFFFFFF\r\n", tooLarge },
        { chunked + "8000\r\n" + most + "\r\n1\r\n", tooLarge },
        { ok + "Content-Length: -1\r\n\r\n", "Invalid HTTP content length." },
        { ok + "Content-Length: 000001\r\n\r\nx", "Invalid HTTP content length." },
        { ok + "Content-Length: 1\r\nContent-Length: 1\r\n\r\nx", "Invalid HTTP content length." },
        { ok + "Transfer-Encoding: gzip\r\n\r\n", "Unsupported HTTP encoding." },
        { ok + "Content-Encoding: gzip\r\n\r\n", "Unsupported HTTP compression." },
        { ok + "Content-Length: 1\r\nTransfer-Encoding: chunked\r\n\r\n", "Ambiguous HTTP response framing." },
        { chunked + "0x2\r\n", "Invalid HTTP chunk." },
        { chunked + "2\r\nbody\r\n", "Invalid HTTP chunk ending." },
        { chunked + "2\r\nbo\r\n", "Truncated HTTP response." },
    };

    std::atomic<int> served { 0 };
    const LoopbackServer server ([&] (auto&, auto& client) { LoopbackServer::send (client, cases[served++].first); });

    for (auto& [reply, expected] : cases)
        EXPECT_EQ (fetch (server), expected) << reply.substr (0, 80);

    String body, error;
    EXPECT_EQ (readHttpResponse (ok + std::string (8192, 'x') + "\r\n\r\n", false, body, error), -1);
    EXPECT_EQ (error, "HTTP headers exceed the size limit.");
}

TEST (Http, AReplyCutAtAnyByteIsNeverTakenForWhole)
{
    for (auto& reply : { ok + "Content-Length: 4\r\n\r\nbody", chunked + "1\r\nb\r\n3\r\nody\r\n0\r\n\r\n" })
    {
        String body, error;

        for (size_t size = 0; size < reply.size(); ++size)
        {
            const auto part = reply.substr (0, size);
            EXPECT_EQ (readHttpResponse (part, false, body, error), 0) << part;
            EXPECT_EQ (readHttpResponse (part, true, body, error), -1) << part;
            EXPECT_EQ (error,
                       part.find ("\r\n\r\n") == part.npos ? "Invalid HTTP headers." : "Truncated HTTP response.");
        }

        const LoopbackServer trickling (
            [&] (auto&, auto& client)
            {
                for (auto byte : reply)
                    LoopbackServer::send (client, { byte }), Thread::sleep (1);

                LoopbackServer::stall (client);
            });
        EXPECT_EQ (fetch (trickling), "body");
    }
}

TEST (Http, SilenceCancelAndNobodyThere)
{
    std::atomic<bool> hasArrived { false };
    const LoopbackServer silent (
        [&] (auto&, auto& client)
        {
            hasArrived = true;
            LoopbackServer::stall (client);
        });

    EXPECT_EQ (fetch (silent, [&] { return hasArrived.load(); }), "");

    String error;
    falconRequest (silent.getEndpoint(), "/work/state", {}, false, never, error);
    EXPECT_EQ (error, "Device request timed out.");

    falconRequest ("127.0.0.1:1", "/work/state", {}, false, never, error);
    EXPECT_EQ (error, "No HTTP response. Check the address and Wi-Fi connection.");
}

TEST (Http, ADeviceThatHangsUpDuringAnUpload)
{
    StreamingSocket listener;
    ASSERT_TRUE (listener.createListener (0, "127.0.0.1"));
    const auto port = listener.getBoundPort();

    // The first question comes before connecting, the second after it.
    int questions = 0;
    const auto hangUp = [&]
    {
        if (++questions == 3)
            std::unique_ptr<StreamingSocket> (listener.waitForNextConnection());

        return false;
    };

    String error;
    sendHttpRequest ("127.0.0.1", port, "/up", hangUp, error, String::repeatedString ("x", 8000000), true);
    EXPECT_EQ (error, "Could not send the device request.");
}
