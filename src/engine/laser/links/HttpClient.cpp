#include "engine/laser/links/HttpClient.h"

#include "engine/laser/links/DeviceEndpoint.h"
#include "engine/laser/links/HttpResponse.h"

namespace
{
constexpr int connectMs = 800, stepMs = 50;
constexpr int sendGetMs = 1000, replyMs = 2200;
constexpr int slowMs = 60000; // for uploads, and for the AutoFocus, which answers when it is done
constexpr size_t bytesPerWrite = 1024, largestUpload = 8 * 1024 * 1024;

std::string composeRequest (const String& host, int port, const String& path, const String& body, bool post)
{
    String head;
    head << (post ? "POST " : "GET ") << path << " HTTP/1.0\r\nHost: " << host << ":" << port
         << "\r\nConnection: close\r\nAccept: application/json\r\n";

    if (post)
        head << "Content-Type: " << (path == "/work/Jog" ? "application/json" : "application/octet-stream")
             << "\r\nContent-Length: " << (int64) body.getNumBytesAsUTF8() << "\r\n";

    return head.toStdString() + "\r\n" + body.toStdString();
}

bool sendAll (StreamingSocket& socket, std::string_view bytes, int limitMs, const CancelCallback& cancel)
{
    const auto end = Time::getMillisecondCounterHiRes() + limitMs;

    while (! bytes.empty() && ! cancel() && Time::getMillisecondCounterHiRes() < end)
    {
        const auto ready = socket.waitUntilReady (false, stepMs);

        if (ready == 0)
            continue;

        const auto sent = ready > 0 ? socket.write (bytes.data(), (int) jmin (bytes.size(), bytesPerWrite)) : -1;

        if (sent < 1)
            break;

        bytes.remove_prefix ((size_t) sent);
    }

    return bytes.empty();
}

String receiveReply (StreamingSocket& socket, int limitMs, const CancelCallback& cancel, String& error)
{
    const auto end = Time::getMillisecondCounterHiRes() + limitMs;
    std::string received;

    while (! cancel() && Time::getMillisecondCounterHiRes() < end)
    {
        const auto ready = socket.waitUntilReady (true, stepMs);

        if (ready < 0)
        {
            error = "HTTP connection failed.";
            return {};
        }

        if (ready == 0)
            continue;

        char part[4096];
        const auto count = jmax (0, socket.read (part, sizeof (part), false));
        received.append (part, (size_t) count);

        if (String body; readHttpResponse (received, count == 0, body, error) != 0)
            return body;
    }

    if (! cancel())
        error = "Device request timed out.";

    return {};
}
}

String sendHttpRequest (const String& host, int port, const String& path, const CancelCallback& cancel, String& error,
                        const String& body, bool post)
{
    if (cancel())
        return {};

    StreamingSocket socket;

    if (! socket.connect (host, port, connectMs))
    {
        error = httpNotConnectedText;
        return {};
    }

    if (cancel())
        return {};

    if (! sendAll (socket, composeRequest (host, port, path, body, post), post ? slowMs : sendGetMs, cancel))
    {
        error = httpNotSentText;
        return {};
    }

    return receiveReply (socket, post || path == "/work/probe" ? slowMs : replyMs, cancel, error);
}

String falconRequest (const String& endpoint, const String& path, const String& body, bool post,
                      const CancelCallback& cancel, String& error)
{
    error.clear();
    String host;
    int port = 0;

    if (! parseDeviceEndpoint (endpoint, host, port))
        error = "Enter a valid Falcon IPv4 address.";
    else if (body.getNumBytesAsUTF8() > largestUpload)
        error = "Laser file exceeds the 8 MiB size limit.";
    else
        return sendHttpRequest (host, port, path, cancel, error, body, post);

    return {};
}
