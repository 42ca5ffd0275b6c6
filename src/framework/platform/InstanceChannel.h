#pragma once

#include "framework/core/toolkit.h"

/** The first running instance of the program listens here for what later starts hand over. One text, at most 64 KB of
    UTF-8, comes in per connection. The address is a socket file that only its user can reach. */
class InstanceListener : private Thread
{
public:
    /** @param received  called on the listening thread */
    InstanceListener (const File& socketFile, std::function<void (String)> received);
    ~InstanceListener() override;

    /** False when the socket could not be made; nothing is received then. */
    bool isListening() const { return handle >= 0; }

private:
    void run() override;

    const File socketFile;
    const std::function<void (String)> received;
    int handle = -1;
    int wake[2] = { -1, -1 };
};

/** Hands a text to the instance that listens at the socket file. False when nobody took it. */
bool sendToInstance (const File& socketFile, const String& text);
