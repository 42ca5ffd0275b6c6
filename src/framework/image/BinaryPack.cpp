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

/** A pack as it was when it was first used: an update may replace the file while the program runs. */
struct Contents
{
    MemoryBlock data;
    std::vector<Group> groups;
    int version = 0;

    bool append (const Entry& entry, MemoryBlock& block) const
    {
        if (entry.offset < 0 || entry.size < 0 || (size_t) entry.offset + (size_t) entry.size > data.getSize())
            return false;

        const auto oldSize = block.getSize();
        block.append (data.begin() + entry.offset, (size_t) entry.size);

        if (version > 0)
            std::for_each (block.begin() + oldSize, block.end(), [] (char& byte) { byte ^= scrambleKey; });

        return true;
    }
};

class Pack
{
public:
    void setSource (BinaryPackSource newSource)
    {
        const std::lock_guard<std::mutex> guard (lock);
        source = std::move (newSource);
        contents = nullptr;
    }

    /** What is returned stays valid when another pack is chosen meanwhile. */
    std::shared_ptr<const Contents> get()
    {
        const std::lock_guard<std::mutex> guard (lock);

        if (contents == nullptr || contents->groups.empty())
            contents = std::make_shared<Contents> (read());

        return contents;
    }

private:
    Contents read() const
    {
        const auto file = source != nullptr ? source() : openBinaryPackFile ("Kelvane");
        Contents result;

        if (file == nullptr)
            return result;

        file->readIntoMemoryBlock (result.data);
        MemoryInputStream stream (result.data, false);

        // Offset and length are stored in 64 bits, of which the lower half counts.
        const auto indexOffset = (int) stream.readInt64();

        if (indexOffset <= 0 || ! stream.setPosition (indexOffset))
            return result;

        const auto indexSize = (int) stream.readInt64();

        if (indexSize <= 0 || indexSize > stream.getNumBytesRemaining())
            return result;

        MemoryInputStream indexStream (result.data.begin() + stream.getPosition(), (size_t) indexSize, false);
        SxPropertySet index;
        index.readFromStream (indexStream);
        result.version = index.getIntValue ("binaryFileVersion");

        const auto& pairs = index.getAllProperties();

        for (int i = 0; i < pairs.size(); ++i)
            result.groups.push_back (readGroup (pairs.getAllKeys()[i], pairs.getAllValues()[i]));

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
    std::shared_ptr<const Contents> contents;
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
    const auto pack = getPack().get();
    StringArray names;

    for (const auto& group : pack->groups)
        if (! group.entries.empty())
            names.add (group.name);

    return names;
}

int getBinaryPackGroupSize (const String& name)
{
    const auto pack = getPack().get();

    for (const auto& group : pack->groups)
        if (group.name == name)
            return (int) group.entries.size();

    return 0;
}

StringArray getBinaryPackEntryNames (const String& name, bool withExtension)
{
    const auto pack = getPack().get();
    StringArray names;

    for (const auto& group : pack->groups)
        if (group.name == name)
            for (const auto& entry : group.entries)
                names.add (withExtension ? entry.name : entry.getShortName());

    return names;
}

bool appendBinaryPackData (const String& groupName, const String& name, MemoryBlock& block)
{
    const auto pack = getPack().get();

    for (const auto& group : pack->groups)
        if (group.name == groupName)
            for (const auto& entry : group.entries)
                if (entry.name == name || entry.getShortName() == name)
                    return pack->append (entry, block);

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
    const auto pack = getPack().get();

    for (const auto& group : pack->groups)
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
