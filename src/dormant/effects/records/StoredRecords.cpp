#include "dormant/effects/records/StoredRecords.h"

#include "dormant/effects/support/Bytes.h"
#include "framework/core/Numbers.h"
#include "framework/core/OutsideText.h"

std::optional<SxPropertySet> findNestedSet (const SxPropertySet& parent, const String& key)
{
    const auto xml = parseXmlText (parent.getValue (key));

    if (xml == nullptr)
        return {};

    SxPropertySet set;
    set.restoreFromPlist (*xml);
    return set;
}

float readFloat (const SxPropertySet& set, const String& key, float defaultValue)
{
    const double value = finiteNumber (set.getValue (key), defaultValue);
    return std::abs (value) <= std::numeric_limits<float>::max() ? (float) value : defaultValue;
}

int readCount (const SxPropertySet& set, const String& key)
{
    return jlimit (0, const_cast<SxPropertySet&> (set).getAllProperties().size(), set.getIntValue (key));
}

void saveNamedChannels (SxPropertySet& set, const String& key, SxRgbaPixel colour)
{
    set.setIntValue (key + ".red", colour.red);
    set.setIntValue (key + ".green", colour.green);
    set.setIntValue (key + ".blue", colour.blue);
    set.setIntValue (key + ".alpha", colour.alpha);
}

SxRgbaPixel readNamedChannels (const SxPropertySet& set, const String& key, uint8 defaultByte)
{
    const auto channel = [&] (const char* name) { return toByte (readFloat (set, key + name, defaultByte)); };
    return { channel (".alpha"), channel (".red"), channel (".green"), channel (".blue") };
}

MemoryBlock decodeBlock (const String& text)
{
    const auto digits = text.fromFirstOccurrenceOf (".", false, false);
    const auto size = jlimit<double> (0, (double) digits.length() * 6 / 8,
                                      finiteNumber (text.upToFirstOccurrenceOf (".", false, false), 0));

    MemoryBlock block;
    block.fromBase64Encoding (String ((int) size) + "." + digits);
    return block;
}

int readCount (InputStream& block, int bytesPerItem)
{
    const int claimed = block.readInt();
    return jlimit (0, (int) (block.getNumBytesRemaining() / bytesPerItem), claimed);
}

float readFloat (InputStream& block) { return (float) finiteOr (block.readFloat(), 0); }

void writeCoordinates (OutputStream& block, const SxPoint& point)
{
    block.writeFloat (point.x);
    block.writeFloat (point.y);
}

SxPoint readCoordinates (InputStream& block)
{
    const float x = readFloat (block);
    return { x, readFloat (block) };
}

void savePointList (const std::vector<SxPoint>& points, SxPropertySet& set, const String& key)
{
    MemoryOutputStream block;
    block.writeInt (recordBlockTag);
    block.writeInt ((int) points.size());

    for (auto& point : points)
    {
        writeCoordinates (block, point);

        for (float attribute : point.attr)
            block.writeFloat (attribute);
    }

    set.setStringValue (key, block.getMemoryBlock().toBase64Encoding());
}

namespace
{
constexpr int taggedPointBytes = 24, plainPointBytes = 8, taggedHeaderBytes = 8;

/** An older list of exactly 258 points starts with the same number as a tagged one. */
bool isTaggedPointList (const MemoryBlock& data)
{
    MemoryInputStream block (data, false);

    if (block.readInt() != recordBlockTag)
        return false;

    const int64 count = block.readInt();
    constexpr size_t olderListBytes = 4 + (recordBlockTag + 1) * plainPointBytes;

    // The count of 0 may be the older list's first coordinate.
    if (count == 0 && data.getSize() == olderListBytes)
        return false;

    return count >= 0 && taggedHeaderBytes + taggedPointBytes * count <= (int64) data.getSize();
}
}

void loadPointList (std::vector<SxPoint>& points, const SxPropertySet& set, const String& key)
{
    points.clear();

    if (const auto nested = findNestedSet (set, key))
    {
        for (int i = 0, count = readCount (*nested, "Count"); i < count; ++i)
            points.emplace_back (readFloat (*nested, String::formatted ("Item=%dValueX", i)),
                                 readFloat (*nested, String::formatted ("Item=%dValueY", i)));

        return;
    }

    const auto data = decodeBlock (set.getValue (key));
    const bool tagged = isTaggedPointList (data);
    MemoryInputStream block (data, false);

    if (tagged)
        block.readInt();

    points.resize ((size_t) readCount (block, tagged ? taggedPointBytes : plainPointBytes));

    for (auto& point : points)
    {
        point = readCoordinates (block);

        if (tagged)
            for (float& attribute : point.attr)
                attribute = readFloat (block);
    }
}
