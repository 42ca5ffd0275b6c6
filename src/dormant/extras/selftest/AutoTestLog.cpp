#include "dormant/extras/selftest/AutoTestLog.h"

#include <mutex>

namespace
{
constexpr int64 largestLogBytes = 4 << 20;

// The file is closed after every line, so that it tells the last step before a crash.
void append (const String& text) { getAutoTestLogFile().appendText (text, false, false, "\n"); }

void startSession()
{
    if (getAutoTestLogFile().getSize() > largestLogBytes)
        getAutoTestLogFile().deleteFile();

    append ("\n==== AutoTest session " + Time::getCurrentTime().toString (true, true, true, false) + " ====\n");
}
} // namespace

const File& getAutoTestLogFile()
{
    static const auto file = File::getSpecialLocation (File::tempDirectory).getChildFile ("TamsoAutoTest.log");
    return file;
}

void appendAutoTestLog (const String& text)
{
    static std::once_flag started;
    std::call_once (started, startSession);
    append (Time::getCurrentTime().toString (false, true, true, true) + "  " + text + "\n");
}
