#include "framework/core/SharedHelpers.h"

#include "framework/core/Numbers.h"

namespace
{
int64 timingStart, timingStart2, fileLogStart;
std::unique_ptr<FileLogger> fileLog;

void closeFileLog()
{
    if (fileLog != nullptr && Logger::getCurrentLogger() == fileLog.get())
        Logger::setCurrentLogger (nullptr);

    fileLog = nullptr;
}

String secondsSince (int64 start) { return generalNumber ((double) (Time::currentTimeMillis() - start) / 1000.0, 6); }
}

SxPoint absPoint (const SxPoint& p) { return { std::abs (p.x), std::abs (p.y) }; }

int getNumCpusCached()
{
    static const auto count = SystemStats::getNumCpus();
    return count;
}

int getSystemMemoryMegabytes() { return SystemStats::getMemorySizeInMegabytes() + 1; }

float randomUnitFloat() { return Random::getSystemRandom().nextFloat(); }

String stripClassPrefix (const String& text) { return text.replace ("Class ", "", true); }

void markTimingStart() { timingStart = Time::currentTimeMillis(); }
void markTimingStart2() { timingStart2 = Time::currentTimeMillis(); }
void logTimingTotal (const String& message) { Logger::writeToLog (message + "Total : " + secondsSince (timingStart)); }
void logTimingTotal2 (const String& message)
{
    Logger::writeToLog (message + "Total : " + secondsSince (timingStart2));
}

void startFileLog (const String& path)
{
    closeFileLog();
    fileLog = std::make_unique<FileLogger> (File::getCurrentWorkingDirectory().getChildFile (path), String(), 131072);
    fileLogStart = Time::currentTimeMillis();
}

void logFileTimed (const String& message)
{
    if (fileLog != nullptr)
    {
        Logger::setCurrentLogger (fileLog.get());
        Logger::writeToLog (message + ":" + secondsSince (fileLogStart));
    }
}

void endFileLog (const String& message)
{
    logFileTimed (message);
    closeFileLog();
}
