#pragma once

#include "framework/core/Parallel.h"
#include "framework/platform/SerialPort.h"

/** Text to and from a controller. Both operations give false when the port has failed. */
struct KelvaneSerialLink
{
    std::function<bool (const String&)> write;
    std::function<bool (String&, int timeoutMs)> read; // appends the first bytes that arrive within the time
};

/** The port of a laser, open for one check, job or stop. Deleting it closes it. */
class KelvaneSerialPort
{
public:
    /** The error is a sentence for the user.
        @param mayShare  also when another program has it open, which then misses answers */
    bool openSerialPort (const String& portText, String& error, bool mayShare = false);
    void closeSerialPort() { port.close(); }

    bool writeSerialText (const String&);
    bool readSerialText (String& text, int timeoutMs, const CancelCallback&);

    /** Valid as long as this port. A cancel only shortens its reads. */
    KelvaneSerialLink makeLink (CancelCallback);

private:
    SerialPort port;
};
