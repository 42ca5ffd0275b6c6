#include "framework/services/CrashReports.h"

#include "framework/core/ProductFolder.h"
#include "framework/services/MakerWeb.h"
#include "framework/widgets/host/AppHost.h"

namespace
{
constexpr auto addressKey = "crashReportAddress", lastReportKey = "lastCrashReport";

String describeMachine()
{
    return StringArray { "App Architecture : x64",
                         "CPU Vendor : " + SystemStats::getCpuVendor(),
                         "CPU Speed : " + String (SystemStats::getCpuSpeedInMegahertz()) + " mhz",
                         "CPU Num of Cores/Threads : " + String (SystemStats::getNumCpus()),
                         "Memory Size : " + String (SystemStats::getMemorySizeInMegabytes() + 1) + " mbs",
                         "OS Name : " + SystemStats::getOperatingSystemName(),
                         "OS Architecture : x64",
                         "OS Type : " + String ((int) SystemStats::getOperatingSystemType()) }
        .joinIntoString ("\r\n");
}
} // namespace

File takeNewCrashDump (PropertySet& userSettings)
{
    if (userSettings.getValue (addressKey).isEmpty())
        return {};

    File newest;
    auto newestMs = userSettings.getValue (lastReportKey).getLargeIntValue();

    for (auto& dump : getProductFolder().getChildFile ("CrashDumps").findChildFiles (File::findFiles, false))
    {
        if (const auto writtenMs = dump.getLastModificationTime().toMilliseconds(); writtenMs > newestMs)
        {
            newest = dump;
            newestMs = writtenMs;
        }
    }

    if (newest != File())
        userSettings.setValue (lastReportKey, newestMs);

    return newest;
}

SxEmailCrashesThread::SxEmailCrashesThread (const String& threadName, const File& crashDump)
    : Thread (threadName)
    , dump (crashDump)
    , address (getServiceSetting (addressKey))
    , productName (AppHost::getInstance() != nullptr ? AppHost::getInstance()->getProductDisplayName() : String())
{
}

SxEmailCrashesThread::~SxEmailCrashesThread() { stopThread (-1); }

void SxEmailCrashesThread::run()
{
    requestFromWeb (URL (address)
                        .withParameter ("message", productName)
                        .withParameter ("filename", dump.getFileName())
                        .withParameter ("sysinfo", describeMachine())
                        .withFileToUpload ("crashdump", dump, "text/plain"),
                    HttpMethod::post, [this] { return threadShouldExit(); });
}

bool crashDumpWritten (bool succeeded)
{
    NativeMessageBox::showMessageBox (MessageBoxIconType::WarningIcon, "Exception",
                                      "The Application has encountered an error and will now close.");
    return succeeded;
}
