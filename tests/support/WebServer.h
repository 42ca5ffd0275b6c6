#pragma once

#include "framework/core/toolkit.h"

#include <thread>

/** An HTTP server on the loopback that gives prepared answers, one connection at a time. */
class WebServer
{
public:
    enum class Manner
    {
        atOnce,
        late, // after a third of a second
        never,
        dripping // a byte now and then, without end
    };

    WebServer()
    {
        listener.createListener (0, "127.0.0.1");
        address = "http://127.0.0.1:" + String (listener.getBoundPort());
        thread = std::thread ([this] { serve(); });
    }

    ~WebServer()
    {
        stopping = true;
        thread.join();
    }

    /** Other paths are not found. */
    void answer (const String& path, const MemoryBlock& body, Manner manner = Manner::atOnce)
    {
        const ScopedLock scoped (lock);
        answers[path] = { body, manner };
    }

    void answer (const String& path, const String& body, Manner manner = Manner::atOnce)
    {
        answer (path, MemoryBlock (body.toRawUTF8(), body.getNumBytesAsUTF8()), manner);
    }

    /** Each with its headers and body. */
    StringArray getRequests() const
    {
        const ScopedLock scoped (lock);
        return requests;
    }

    String address; // without a slash at its end

private:
    void serve()
    {
        while (! stopping)
            if (listener.waitUntilReady (true, 10) == 1)
                if (const std::unique_ptr<StreamingSocket> client { listener.waitForNextConnection() })
                    respond (*client, readRequest (*client));
    }

    String readRequest (StreamingSocket& client)
    {
        String request;
        const auto isWhole = [&request]
        {
            const auto length = request.fromFirstOccurrenceOf ("Content-length:", false, true).getIntValue();
            return request.contains ("\r\n\r\n")
                   && request.fromFirstOccurrenceOf ("\r\n\r\n", false, false).length() >= length;
        };

        for (char bytes[4096]; ! stopping && ! isWhole();)
        {
            if (client.waitUntilReady (true, 10) == 0)
                continue;

            const auto count = client.read (bytes, sizeof (bytes), false);

            if (count <= 0)
                break;

            request += String (bytes, (size_t) count);
        }

        return request;
    }

    void respond (StreamingSocket& client, const String& request)
    {
        const auto path = StringArray::fromTokens (request, " ?", {})[1];
        const auto send = [&client] (const String& text) { return client.write (text.toRawUTF8(), text.length()) > 0; };
        std::pair<MemoryBlock, Manner> found;

        {
            const ScopedLock scoped (lock);
            requests.add (request);

            if (answers.count (path) == 0)
                return (void) send ("HTTP/1.0 404 Not Found\r\n\r\nnot found");

            found = answers[path];
        }

        const auto& [body, manner] = found;
        Thread::sleep (manner == Manner::late ? 300 : 0);

        if (manner != Manner::never)
            send ("HTTP/1.0 200 OK\r\n\r\n");

        if (manner == Manner::atOnce || manner == Manner::late)
            return sendWhole (client, body);

        // Until the client hangs up.
        while (! stopping && client.waitUntilReady (true, 20) == 0 && (manner == Manner::never || send ("x")))
        {
        }
    }

    static void sendWhole (StreamingSocket& client, const MemoryBlock& body)
    {
        for (int sent = 0, count = 1; sent < (int) body.getSize() && count > 0; sent += count)
            count = client.waitUntilReady (false, 5000) == 1
                        ? client.write (body.begin() + sent, (int) body.getSize() - sent)
                        : 0;
    }

    StreamingSocket listener;
    std::atomic<bool> stopping { false };
    std::thread thread;

    CriticalSection lock;
    std::map<String, std::pair<MemoryBlock, Manner>> answers;
    StringArray requests;
};
