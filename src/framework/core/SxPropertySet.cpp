#include "framework/core/SxPropertySet.h"

#include "framework/core/Numbers.h"
#include "framework/core/OutsideText.h"
#include "framework/core/PairMerger.h"
#include "framework/core/PropertySetLimits.h"
#include "framework/core/RegularFile.h"
#include "framework/core/ReplaceFile.h"

#include <cstring>

namespace
{
constexpr int plainTag = 0x504F5250, compressedTag = 0x50525043; // "PROP" and "CPRP" in file order
constexpr int mostCompressedLevels = 4;

// Cuts a stream into texts that each end with a zero byte. Values can be pictures of a hundred megabytes, so it
// searches whole buffers at a time.
class TextReader
{
public:
    explicit TextReader (InputStream& source)
        : in (source)
    {
    }

    bool isExhausted()
    {
        if (next == end)
        {
            const auto size = in.read (buffer, bufferSize);
            next = buffer;
            end = next + jmax (0, size);
        }

        return next == end;
    }

    /** False when the data end before the zero byte, or hold more than any set may. The text is then what was there. */
    bool read (String& text)
    {
        MemoryOutputStream longText (0); // grows in place, unlike a string
        const char* zero = nullptr;
        bytesLeft -= bytesAroundPropertyText;

        while (zero == nullptr && ! isExhausted())
        {
            zero = static_cast<const char*> (std::memchr (next, 0, (size_t) (end - next)));
            const auto* start = std::exchange (next, zero != nullptr ? zero + 1 : end);
            const auto size = (size_t) ((zero != nullptr ? zero : end) - start);

            if ((bytesLeft -= (int64) size) < 0)
                return false;

            if (zero != nullptr && longText.getDataSize() == 0)
            {
                text = makeText (start, size);
                return true;
            }

            // The stream itself would grow by a megabyte at a time.
            longText.preallocate ((size_t) nextPowerOfTwo ((int) (longText.getDataSize() + size)));
            longText.write (start, size);
        }

        text = makeText (static_cast<const char*> (longText.getData()), longText.getDataSize());
        return zero != nullptr;
    }

private:
    static String makeText (const char* text, size_t size)
    {
        uint8 allBits = 0;

        for (size_t i = 0; i < size; ++i)
            allBits |= (uint8) text[i];

        // The toolkit runs past the end of a text that breaks off inside a character.
        if (allBits >= 0x80 && ! CharPointer_UTF8::isValidString (text, (int) size))
            return String::createStringFromData (text, (int) size);

        return { CharPointer_UTF8 (text), CharPointer_UTF8 (text + size) };
    }

    static constexpr int bufferSize = 231072;

    InputStream& in;
    HeapBlock<char> buffer { bufferSize };
    const char *next = nullptr, *end = nullptr;
    int64 bytesLeft = mostBytesInPropertySet;
};

/** True when all pairs that the data announce are there. */
bool readPairs (InputStream& in, StringPairArray& pairs, int compressedLevelsLeft)
{
    int first = 0;

    if (in.read (&first, sizeof (first)) != sizeof (first))
        return false;

    first = (int) ByteOrder::swapIfBigEndian ((uint32) first);

    if (first == compressedTag)
    {
        if (compressedLevelsLeft == 0)
            return false;

        GZIPDecompressorInputStream inflated (in);
        return readPairs (inflated, pairs, compressedLevelsLeft - 1);
    }

    TextReader reader (in);
    PairMerger merger (pairs);

    for (int i = 0; i < first; ++i)
    {
        String key, value;
        const bool whole = reader.read (key) && reader.read (value);

        if (key.isNotEmpty())
            merger.setValue (key, value);

        if (! whole)
            return false;
    }

    // Damage to compressed data can put a zero byte into the middle of the last value.
    return first >= 0 && (compressedLevelsLeft == mostCompressedLevels || reader.isExhausted());
}

bool writePairs (OutputStream& out, const SxPropertySet& set)
{
    const auto& pairs = const_cast<SxPropertySet&> (set).getAllProperties();
    const auto &keys = pairs.getAllKeys(), &values = pairs.getAllValues();
    auto good = out.writeInt (keys.size());

    for (int i = 0; good && i < keys.size(); ++i)
        good = out.writeString (keys[i]) && out.writeString (values[i]);

    return good;
}

bool writeCompressed (OutputStream& out, const SxPropertySet& set, int level)
{
    GZIPCompressorOutputStream compressor (out, level);
    return out.writeInt (compressedTag) && writePairs (compressor, set);
}
}

SxPropertySet::SxPropertySet() = default;
SxPropertySet::SxPropertySet (const SxPropertySet&) = default;
SxPropertySet::~SxPropertySet() = default;

SxPropertySet& SxPropertySet::operator= (const SxPropertySet& other)
{
    if (this != &other)
    {
        images = other.images;
        alphaImages = other.alphaImages;
        childSets = other.childSets;
        PropertySet::operator= (other);
    }

    return *this;
}

void SxPropertySet::setStringValue (String key, const String& text) { setValue (key, text); }
void SxPropertySet::setIntValue (String key, int value) { setValue (key, value); }
void SxPropertySet::setFloatValue (String key, float value) { setValue (key, generalNumber (value, 6)); }
void SxPropertySet::setBoolValue (String key, bool value) { setValue (key, value ? "1" : "0"); }

void SxPropertySet::setPropertySetValue (String key, const SxPropertySet& set)
{
    setValue (key, set.createPlist().get());
}

void SxPropertySet::setColourValue (String key, SxRgbaPixel colour)
{
    setIntValue (key + ".r", colour.red);
    setIntValue (key + ".g", colour.green);
    setIntValue (key + ".b", colour.blue);
    setIntValue (key + ".a", colour.alpha);
}

SxPropertySet SxPropertySet::getPropertySetValue (const String& key) const
{
    SxPropertySet set;

    if (const auto xml = parseXmlText (getValue (key)))
        set.restoreFromPlist (*xml);

    return set;
}

SxRgbaPixel SxPropertySet::getColourValue (const String& key, SxRgbaPixel defaultColour) const
{
    return { (uint8) getIntValue (key + ".a", defaultColour.alpha), (uint8) getIntValue (key + ".r", defaultColour.red),
             (uint8) getIntValue (key + ".g", defaultColour.green),
             (uint8) getIntValue (key + ".b", defaultColour.blue) };
}

void SxPropertySet::addImage (SxImageRgbaBytes* image, const String& path) { images.add (image, path); }
void SxPropertySet::removeImage (SxImageRgbaBytes* image) { images.remove (image); }
SxImageRgbaBytes* SxPropertySet::getImage (const String& path) const { return images.find (path); }
void SxPropertySet::addAlphaImage (SxImageAlphaByte* image, const String& path) { alphaImages.add (image, path); }
void SxPropertySet::removeAlphaImage (SxImageAlphaByte* image) { alphaImages.remove (image); }
SxImageAlphaByte* SxPropertySet::getAlphaImage (const String& path) const { return alphaImages.find (path); }

void SxPropertySet::addChildSet (const SxPropertySet& set, const String& name)
{
    for (auto& child : childSets)
        if (child.first == name)
            return;

    childSets.emplace_back (name, set);
}

SxPropertySet SxPropertySet::getChildSet (const String& name) const
{
    for (auto& child : childSets)
        if (child.first == name)
            return child.second;

    return {};
}

std::unique_ptr<XmlElement> SxPropertySet::createPlist (const String&) const
{
    auto copy = [this]
    {
        const ScopedLock lock (getLock());
        return PropertySet (*this);
    }();

    images.writeTo (copy, "property");
    alphaImages.writeTo (copy, "propertyAlpha");

    auto root = std::make_unique<XmlElement> ("plist");
    auto* dict = root->createNewChildElement ("dict");
    const auto &keys = copy.getAllProperties().getAllKeys(), &values = copy.getAllProperties().getAllValues();

    // From the back, because adding at the end walks over the whole list.
    const auto prepend = [&] (const char* tag, const String& text)
    {
        auto* element = new XmlElement (tag);
        element->addTextElement (text);
        dict->prependChildElement (element);
    };

    for (int i = keys.size(); --i >= 0;)
    {
        prepend ("string", values[i]);
        prepend ("key", keys[i]);
    }

    return root;
}

void SxPropertySet::restoreFromPlist (const XmlElement& root)
{
    const ScopedLock lock (getLock());
    clear();

    if (const auto* dict = root.getFirstChildElement())
    {
        PairMerger merger (getAllProperties());

        for (auto* key = dict->getFirstChildElement(); key != nullptr;)
        {
            const auto* value = key->getNextElement();
            merger.setValue (key->getAllSubText(), value != nullptr ? value->getAllSubText() : String());
            key = value != nullptr ? value->getNextElement() : nullptr;
        }
    }

    images.readFrom (*this, "property");
    alphaImages.readFrom (*this, "propertyAlpha");

    if (getAllProperties().size() > 0)
        propertyChanged();
}

void SxPropertySet::writeToStream (OutputStream& out) const { writePairs (out, *this); }

void SxPropertySet::writeCompressedToStream (OutputStream& out) const { writeCompressed (out, *this, 6); }

bool SxPropertySet::readFromStream (InputStream& in)
{
    return readPairs (in, getAllProperties(), mostCompressedLevels);
}

MemoryBlock SxPropertySet::writeToMemory() const
{
    MemoryOutputStream out;
    writeToStream (out);
    return out.getMemoryBlock();
}

bool SxPropertySet::saveToFile (const File& file, bool compressed) const
{
    return replaceFile (
        file, [&] (OutputStream& out)
        { return compressed ? writeCompressed (out, *this, 9) : out.writeInt (plainTag) && writePairs (out, *this); });
}

SxPropertySet SxPropertySet::loadFromFile (const File& file)
{
    SxPropertySet set;

    if (const auto in = openRegularFile (file))
    {
        if (in->readInt() == compressedTag)
            in->setPosition (0);

        set.readFromStream (*in);
    }

    return set;
}
