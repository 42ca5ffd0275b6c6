#include "framework/platform/UsbSerialPorts.h"

#include <filesystem>
#include <fstream>

namespace
{
namespace fs = std::filesystem;

bool readHexFile (const fs::path& file, int& value) { return (bool) (std::ifstream (file) >> std::hex >> value); }
}

File getTerminalClassFolder() { return File ("/sys/class/tty"); }

std::vector<UsbSerialPort> findUsbSerialPorts (const File& terminalClassFolder)
{
    std::vector<UsbSerialPort> ports;

    for (auto& entry : terminalClassFolder.findChildFiles (File::findDirectories, false))
    {
        UsbSerialPort port { "/dev/" + entry.getFileName() };
        std::error_code error;

        // The USB device is one or two folders above the port, depending on the driver.
        for (auto folder = fs::canonical (entry.getChildFile ("device").getFullPathName().toStdString(), error);
             folder.has_relative_path(); folder = folder.parent_path())
            if (readHexFile (folder / "idVendor", port.vendor) && readHexFile (folder / "idProduct", port.product))
            {
                ports.push_back (port);
                break;
            }
    }

    std::sort (ports.begin(), ports.end(), [] (auto& a, auto& b) { return a.path < b.path; });
    return ports;
}
