#include "framework/appframe/files/PluginExchangeFile.h"

#include "framework/appframe/files/PluginExchange.h"

namespace
{
using Info = HostImageInfo;

constexpr int Info::*infoFields[] = { &Info::hiPlane,    &Info::loPlane,     &Info::left,      &Info::top,
                                      &Info::right,      &Info::bottom,      &Info::imageMode, &Info::rowBytes,
                                      &Info::hasMask,    &Info::maskLeft,    &Info::maskTop,   &Info::maskRight,
                                      &Info::maskBottom, &Info::maskRowBytes };
} // namespace

void PluginExchangeFile::close()
{
    in = nullptr;
    out = nullptr;
}

bool PluginExchangeFile::canRead (int size)
{
    if (in == nullptr || size < 0 || size > in->getNumBytesRemaining())
        close();

    return isOpen();
}

int PluginExchangeFile::readInt32() { return canRead (4) ? in->readInt() : 0; }

void PluginExchangeFile::readBytes (void* buffer, int size)
{
    if (canRead (size) && size > 0 && in->read (buffer, size) != size)
        close();
}

MemoryBlock PluginExchangeFile::readBlock()
{
    const auto size = readInt32();
    MemoryBlock block (canRead (size) ? (size_t) size : 0, true);
    readBytes (block.getData(), size);
    return block;
}

String PluginExchangeFile::readString()
{
    const auto block = readBlock();
    const auto* text = block.begin();
    return String::fromUTF8 (text, (int) std::distance (text, std::find (text, block.end(), 0)));
}

void PluginExchangeFile::readHostImageInfo (HostImageInfo& info)
{
    for (auto field : infoFields)
        info.*field = readInt32();
}

void PluginExchangeFile::writeInt32 (int value)
{
    if (out == nullptr || ! out->writeInt (value))
        close();
}

void PluginExchangeFile::writeBlock (const void* data, size_t size)
{
    if (size > (size_t) std::numeric_limits<int>::max())
        close();

    writeInt32 ((int) size);

    if (isOpen() && size > 0 && ! out->write (data, size))
        close();
}

void PluginExchangeFile::writeString (const String& text)
{
    writeBlock (text.toRawUTF8(), text.getNumBytesAsUTF8() + 1);
}

void PluginExchangeFile::writeHostImageInfo (const HostImageInfo& info)
{
    for (auto field : infoFields)
        writeInt32 (info.*field);
}
