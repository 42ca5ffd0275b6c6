#pragma once

#include "framework/core/toolkit.h"

struct HostImageInfo;

/** Reads or writes the elements of an exchange file on a stream that it borrows: little-endian int32, and texts and
    blocks behind their length. Once something does not fit or cannot be written it is closed, and from then on reads
    zeros and empty texts and writes nothing. */
class PluginExchangeFile
{
public:
    explicit PluginExchangeFile (InputStream& stream)
        : in (&stream)
    {
    }
    explicit PluginExchangeFile (OutputStream& stream)
        : out (&stream)
    {
    }

    bool isOpen() const { return in != nullptr || out != nullptr; }
    void close();

    int readInt32();
    String readString();
    MemoryBlock readBlock();
    void readBytes (void* buffer, int size);
    void readHostImageInfo (HostImageInfo&);

    void writeInt32 (int value);
    void writeString (const String&);
    void writeBlock (const void* data, size_t size);
    void writeHostImageInfo (const HostImageInfo&);

private:
    bool canRead (int size);

    InputStream* in = nullptr;
    OutputStream* out = nullptr;
};
