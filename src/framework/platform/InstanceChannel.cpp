#include "framework/platform/InstanceChannel.h"

#include <cerrno>
#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

namespace
{
constexpr size_t longestText = 64 * 1024;
constexpr int retryMs = 200;
constexpr int patienceMs = 1000;
constexpr int answerMs = 5000; // with less patience a text is sent again and arrives twice

bool makeAddress (const File& file, sockaddr_un& address)
{
    const auto path = file.getFullPathName().toStdString();
    address = {};
    address.sun_family = AF_UNIX;

    if (path.empty() || path.size() >= sizeof (address.sun_path))
        return false;

    path.copy (address.sun_path, path.size());
    return true;
}

bool isSameUser (int connection)
{
    ucred peer {};
    socklen_t size = sizeof (peer);
    return getsockopt (connection, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid();
}

bool waitFor (int handle, short events, int milliseconds)
{
    pollfd entry { handle, events, 0 };
    return poll (&entry, 1, milliseconds) > 0;
}
}

InstanceListener::InstanceListener (const File& file, std::function<void (String)> callback)
    : Thread ("Instance listener")
    , socketFile (file)
    , received (std::move (callback))
{
    sockaddr_un address;

    if (! makeAddress (socketFile, address) || pipe2 (wake, O_CLOEXEC) != 0)
        return;

    handle = socket (AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    unlink (address.sun_path); // left behind by an instance that crashed

    const auto oldMask = umask (0177);
    const bool bound = handle >= 0 && bind (handle, (sockaddr*) &address, sizeof (address)) == 0;
    umask (oldMask);

    if (bound && listen (handle, 8) == 0)
    {
        startThread();
        return;
    }

    if (handle >= 0)
        close (handle);

    handle = -1;
}

InstanceListener::~InstanceListener()
{
    if (handle >= 0)
    {
        signalThreadShouldExit();
        notify();
        [[maybe_unused]] const auto told = write (wake[1], "x", 1);
        waitForThreadToExit (-1);
        close (handle);
        unlink (socketFile.getFullPathName().toRawUTF8());
    }

    for (auto end : wake)
        if (end >= 0)
            close (end);
}

void InstanceListener::run()
{
    while (! threadShouldExit())
    {
        pollfd entries[] = { { handle, POLLIN, 0 }, { wake[0], POLLIN, 0 } };

        const bool called = poll (entries, 2, -1) > 0 && (entries[0].revents & POLLIN) != 0;
        const auto connection = called ? accept4 (handle, nullptr, nullptr, SOCK_CLOEXEC) : -1;

        // Without a free file handle the caller stays in the queue, and the next wait would end at once.
        if (connection < 0)
        {
            wait (retryMs);
            continue;
        }

        std::string text;
        bool whole = false;

        while (! whole && text.size() <= longestText && isSameUser (connection)
               && waitFor (connection, POLLIN, patienceMs))
        {
            char part[4096];
            const auto size = read (connection, part, sizeof (part));

            if (size < 0)
                break;

            whole = size == 0;
            text.append (part, (size_t) size);
        }

        if (whole && text.size() <= longestText)
        {
            received (String::fromUTF8 (text.data(), (int) text.size()));
            [[maybe_unused]] const auto told = send (connection, "k", 1, MSG_NOSIGNAL);
        }

        close (connection);
    }
}

bool sendToInstance (const File& socketFile, const String& text)
{
    sockaddr_un address;

    if (! makeAddress (socketFile, address))
        return false;

    const auto connection = socket (AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);

    if (connection < 0)
        return false;

    const auto bytes = text.toStdString().substr (0, longestText);
    bool taken = connect (connection, (sockaddr*) &address, sizeof (address)) == 0 && isSameUser (connection);

    for (size_t sent = 0; taken && sent < bytes.size();)
    {
        const auto size = send (connection, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
        taken = size > 0;
        sent += taken ? (size_t) size : 0;
    }

    // The answer tells that the other side has read it all.
    char answer = 0;
    taken = taken && shutdown (connection, SHUT_WR) == 0 && waitFor (connection, POLLIN, answerMs)
            && read (connection, &answer, 1) == 1;

    close (connection);
    return taken;
}
