#pragma once

#include "framework/core/toolkit.h"

/** The newest crash dump that the user has not been asked about, which from now on counts as asked about. No file when
    there is none, or no address to send it to. */
File takeNewCrashDump (PropertySet& userSettings);

/** Sends a crash dump with a description of the machine. Made on the message thread; the reply is ignored. */
class SxEmailCrashesThread : public Thread
{
public:
    SxEmailCrashesThread (const String& threadName, const File& crashDump);
    ~SxEmailCrashesThread() override;

    void run() override;

private:
    const File dump;
    const String address, productName;
};

/** For a writer of crash dumps to call last: tells the user that the program ends. Returns what it is given. */
bool crashDumpWritten (bool succeeded);
