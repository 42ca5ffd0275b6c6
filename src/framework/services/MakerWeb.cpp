#include "framework/services/MakerWeb.h"

#include "framework/core/OutsideText.h"
#include "framework/core/ProductFolder.h"
#include "framework/image/ImageDecoder.h"
#include "framework/widgets/host/UserSettings.h"

#include <future>

namespace
{
constexpr int timeLimitMs = 5000; // the user waits for two of the services
constexpr size_t largestReplyBytes = 8 << 20;
constexpr size_t longestIdentifierBytes = 200;

SxPropertySet parsePropertyList (const String& text)
{
    SxPropertySet set;

    if (const auto xml = parseXmlText (text))
        set.restoreFromPlist (*xml);

    return set;
}

bool readReply (WebInputStream& stream, MemoryBlock& reply)
{
    return stream.connect (nullptr) && stream.getStatusCode() / 100 == 2
           && stream.readIntoMemoryBlock (reply, largestReplyBytes + 1) <= largestReplyBytes && ! stream.isError();
}
} // namespace

String getServiceSetting (const String& key)
{
    auto* settings = findUserSettings();
    return settings != nullptr ? settings->getValue (key) : String();
}

bool isWebAddress (const String& address)
{
    return address.startsWithIgnoreCase ("http://") || address.startsWithIgnoreCase ("https://");
}

MemoryBlock requestFromWeb (const URL& url, HttpMethod method, const CancelCallback& cancelled)
{
    if (! isWebAddress (url.toString (false)))
        return {};

    WebInputStream stream (url, method == HttpMethod::post);
    stream.withConnectionTimeout (timeLimitMs);
    MemoryBlock reply;

    // The stream's own limit starts anew with every byte, so it is watched from outside.
    auto reading = std::async (std::launch::async, [&] { return readReply (stream, reply); });

    for (const auto start = Time::getMillisecondCounter();
         reading.wait_for (std::chrono::milliseconds (20)) != std::future_status::ready;)
    {
        if (Time::getMillisecondCounter() - start > timeLimitMs || (cancelled && cancelled()))
        {
            stream.cancel();
            reading.wait();
            return {};
        }
    }

    return reading.get() ? reply : MemoryBlock();
}

SxPropertySet downloadPropertyList (const String& address, const CancelCallback& cancelled)
{
    const auto reply = requestFromWeb (URL (address), HttpMethod::get, cancelled);
    return parsePropertyList (String::createStringFromData (reply.getData(), (int) reply.getSize()));
}

Image downloadPicture (const String& address, HttpMethod method, const CancelCallback& cancelled)
{
    MemoryInputStream reply (requestFromWeb (URL (address), method, cancelled));
    return decodeImage (reply);
}

SxPropertySet readPropertyList (const File& file) { return parsePropertyList (file.loadFileAsString()); }

File getServiceFolder (const String& name)
{
    const auto product = getProductFolder();
    return product.getSiblingFile ("Application Support").getChildFile (product.getFileName()).getChildFile (name);
}

String asFileIdentifier (const String& identifier)
{
    // The toolkit takes the name "~" for the home folder.
    const bool isPlain = ! identifier.containsAnyOf ("/\\") && ! identifier.startsWithChar ('~')
                         && identifier.getNumBytesAsUTF8() <= longestIdentifierBytes;
    return isPlain ? identifier : String();
}

StringArray splitBlacklist (const String& commaSeparated)
{
    auto items = StringArray::fromTokens (commaSeparated, ",", {});
    items.trim();
    return items;
}

bool isOnBlacklist (const String& bundleIdentifier, const StringArray& items)
{
    return std::any_of (items.begin(), items.end(),
                        [&] (const String& item) { return bundleIdentifier.containsIgnoreCase (item.trim()); });
}
