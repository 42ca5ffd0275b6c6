#pragma once

#include "framework/core/toolkit.h"

struct UsbSerialPort
{
    String path; // such as /dev/ttyUSB0
    int vendor = 0, product = 0;
};

/** Where the system describes its terminals. */
File getTerminalClassFolder();

/** The serial ports that hang on USB, sorted by path as plain text. None of them is opened. */
std::vector<UsbSerialPort> findUsbSerialPorts (const File& terminalClassFolder);
