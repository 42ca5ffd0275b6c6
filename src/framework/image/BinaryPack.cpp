#include "framework/image/BinaryPack.h"

#include "framework/core/OutsideText.h"
#include "framework/core/SxImageCaches.h"
#include "framework/core/SxPropertySet.h"
#include "framework/image/ImageDecoder.h"
#include "framework/image/RasterTools.h"

#include <mutex>

namespace
{
/** Entries of packs from version 1 on are combined with this byte. */
constexpr char scrambleKey = 0x5a;

struct Entry
{
    String name;
    int offset = 0;
    int size = 0;

    String getShortName() const
    {
        const auto file = name.fromLastOccurrenceOf ("\\", false, false);
        return file.containsChar ('.') ? file.upToLastOccurrenceOf (".", false, false) : file;
    }
};

struct Group
{
    String name;
    std::vector<Entry> entries;
    String optionText; // of a group that holds none
};

class Pack
{
public:
    void setSource (BinaryPackSource newSource)
    {
        const std::lock_guard<std::mutex> guard (lock);
        source = std::move (newSource);
        groups = nullptr;
    }

    /** What is returned stays valid when another pack is chosen meanwhile. */
    std::shared_ptr<const std::vector<Group>> getGroups()
    {
        const std::lock_guard<std::mutex> guard (lock);

        if (groups == nullptr || groups->empty())
            groups = std::make_shared<std::vector<Group>> (readIndex());

        return groups;
    }

    bool read (const Entry& entry, MemoryBlock& block)
    {
        const auto [stream, isScrambled] = [this]
        {
            const std::lock_guard<std::mutex> guard (lock);
            return std::make_pair (open(), version > 0);
        }();

        if (stream == nullptr || entry.offset < 0 || entry.size < 0
            || (int64) entry.offset + entry.size > stream->getTotalLength() || ! stream->setPosition (entry.offset))
            return false;

        MemoryBlock data ((size_t) entry.size);

        if (stream->read (data.getData(), entry.size) != entry.size)
            return false;

        if (isScrambled)
            for (auto& byte : data)
                byte ^= scrambleKey;

        block.append (data.getData(), data.getSize());
        return true;
    }

private:
    std::unique_ptr<InputStream> open() const { return source != nullptr ? source() : openBinaryPackFile ("Kelvane"); }

    std::vector<Group> readIndex()
    {
        const auto stream = open();

        if (stream == nullptr)
            return {};

        // Offset and length are stored in 64 bits, of which the lower half counts.
        const auto indexOffset = (int) stream->readInt64();

        if (indexOffset <= 0 || ! stream->setPosition (indexOffset))
            return {};

        const auto indexSize = (int) stream->readInt64();

        if (indexSize <= 0 || indexSize > stream->getNumBytesRemaining())
            return {};

        MemoryBlock data;
        stream->readIntoMemoryBlock (data, indexSize);
        MemoryInputStream dataStream (data, false);
        SxPropertySet index;
        index.readFromStream (dataStream);
        version = index.getIntValue ("binaryFileVersion");

        std::vector<Group> result;
        const auto& pairs = index.getAllProperties();

        for (int i = 0; i < pairs.size(); ++i)
            result.push_back (readGroup (pairs.getAllKeys()[i], pairs.getAllValues()[i]));

        return result;
    }

    static Group readGroup (const String& name, const String& value)
    {
        Group group { name, {}, {} };
        const auto xml = parseXmlText (value);

        if (xml == nullptr)
        {
            group.optionText = value;
            return group;
        }

        SxPropertySet directory;
        directory.restoreFromPlist (*xml);
        const auto count = jlimit (0, directory.getAllProperties().size(), directory.getIntValue ("Count"));

        for (int i = 0; i < count; ++i)
        {
            const String number (i);
            group.entries.push_back ({ directory.getValue ("Name" + number),
                                       directory.getIntValue ("Location" + number),
                                       directory.getIntValue ("Size" + number) });
        }

        return group;
    }

    std::mutex lock;
    BinaryPackSource source;
    std::shared_ptr<const std::vector<Group>> groups;
    int version = 0;
};

Pack& getPack()
{
    static Pack pack;
    return pack;
}
} // namespace

void setBinaryPackSource (BinaryPackSource source) { getPack().setSource (std::move (source)); }

std::unique_ptr<InputStream> openBinaryPackFile (const String& shortProductName)
{
    const auto program = File::getSpecialLocation (File::currentExecutableFile);
    const auto file = program.getSiblingFile (shortProductName + ".bin");
    return file.existsAsFile() ? file.createInputStream() : nullptr;
}

StringArray getBinaryPackGroupNames()
{
    const auto groups = getPack().getGroups();
    StringArray names;

    for (const auto& group : *groups)
        if (! group.entries.empty())
            names.add (group.name);

    return names;
}

int getBinaryPackGroupSize (const String& name)
{
    const auto groups = getPack().getGroups();

    for (const auto& group : *groups)
        if (group.name == name)
            return (int) group.entries.size();

    return 0;
}

StringArray getBinaryPackEntryNames (const String& name, bool withExtension)
{
    const auto groups = getPack().getGroups();
    StringArray names;

    for (const auto& group : *groups)
        if (group.name == name)
            for (const auto& entry : group.entries)
                names.add (withExtension ? entry.name : entry.getShortName());

    return names;
}

bool appendBinaryPackData (const String& groupName, const String& name, MemoryBlock& block)
{
    const auto groups = getPack().getGroups();

    for (const auto& group : *groups)
        if (group.name == groupName)
            for (const auto& entry : group.entries)
                if (entry.name == name || entry.getShortName() == name)
                    return getPack().read (entry, block);

    return false;
}

Image loadBinaryPackImage (const String& group, const String& name)
{
    MemoryBlock data;

    if (! appendBinaryPackData (group, name, data))
        return {};

    MemoryInputStream stream (data, false);
    return decodeImage (stream);
}

SxRef<SxImageRgbaBytes> loadBinaryPackRgbaImage (const String& group, const String& name)
{
    const auto image = loadBinaryPackImage (group, name);
    return image.isValid() ? makeRef<SxImageRgbaBytes> (image) : nullptr;
}

SxRef<SxImageAlphaByte> loadBinaryPackAlphaImage (const String& group, const String& name)
{
    MemoryBlock data;
    appendBinaryPackData (group, name, data);
    return loadAlphaImageFromData (data.getData(), (int) data.getSize());
}

SxImageRgbaBytes* getCachedBinaryPackRgbaImage (const String& group, const String& name)
{
    static auto& cache = *new SxColorImageCache; // never deleted: its timer must not outlive the toolkit
    return cache.findOrLoad (group + name, [&] { return loadBinaryPackRgbaImage (group, name); });
}

SxImageAlphaByte* getCachedBinaryPackAlphaImage (const String& group, const String& name)
{
    static auto& cache = *new SxGrayImageCache;
    return cache.findOrLoad (group + name, [&] { return loadBinaryPackAlphaImage (group, name); });
}

String getBinaryPackOption (const String& groupName, const String& key)
{
    const auto groups = getPack().getGroups();

    for (const auto& group : *groups)
    {
        if (group.name != groupName + "_optionData")
            continue;

        const auto tokens = StringArray::fromTokens (group.optionText, true);
        const auto index = tokens.indexOf (key);

        if (index >= 0)
            return tokens[index + 1];
    }

    return {};
}
