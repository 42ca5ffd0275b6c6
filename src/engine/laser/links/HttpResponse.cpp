#include "engine/laser/links/HttpResponse.h"

#include "engine/laser/links/DeviceText.h"

#include <optional>

namespace
{
constexpr size_t mostReceived = 65536, longestHeaders = 8192, longestBody = 32768;
constexpr std::string_view lineEnd = "\r\n", blankLine = "\r\n\r\n";
constexpr auto notFound = std::string_view::npos;
constexpr auto tooLarge = "Device response exceeds the size limit.";

/** Ends the reading of a reply. */
struct Fault
{
    const char* text;
};

struct Framing
{
    std::optional<size_t> length;
    bool chunked = false;

    void readHeader (const String& name, const String& value)
    {
        if (name == "content-length")
        {
            if (length || ! isDigits (value, 5))
                throw Fault { "Invalid HTTP content length." };

            length = (size_t) value.getIntValue();

            if (*length > longestBody)
                throw Fault { tooLarge };
        }
        else if (name == "transfer-encoding")
        {
            if (std::exchange (chunked, true) || ! value.equalsIgnoreCase ("chunked"))
                throw Fault { "Unsupported HTTP encoding." };
        }
        else if (name == "content-encoding" && ! value.equalsIgnoreCase ("identity"))
        {
            throw Fault { "Unsupported HTTP compression." };
        }
    }
};

Framing readHeaders (std::string_view block)
{
    if (block.size() > longestHeaders)
        throw Fault { "HTTP headers exceed the size limit." };

    const auto lines = StringArray::fromLines (textFromDevice (block));

    if (! lines[0].startsWith ("HTTP/1.0 200 ") && ! lines[0].startsWith ("HTTP/1.1 200 "))
        throw Fault { "Device did not return HTTP 200." };

    Framing framing;

    for (int i = 1; i < lines.size(); ++i)
        framing.readHeader (lines[i].upToFirstOccurrenceOf (":", false, false).trim().toLowerCase(),
                            lines[i].fromFirstOccurrenceOf (":", false, false).trim());

    if (framing.chunked && framing.length)
        throw Fault { "Ambiguous HTTP response framing." };

    return framing;
}

size_t readChunkSize (std::string_view line)
{
    const auto digits = line.substr (0, line.find (';'));

    if (digits.empty() || digits.size() > 8 || digits.find_first_not_of ("0123456789abcdefABCDEF") != notFound)
        throw Fault { "Invalid HTTP chunk." };

    return std::stoul (std::string (digits), nullptr, 16);
}

// The readers of a body give nothing while it is incomplete.

std::optional<std::string> readChunks (std::string_view rest)
{
    std::string body;

    for (auto sizeEnd = rest.find (lineEnd); sizeEnd != notFound; sizeEnd = rest.find (lineEnd))
    {
        const auto size = readChunkSize (rest.substr (0, sizeEnd));

        if (size > longestBody - body.size())
            throw Fault { tooLarge };

        if (size == 0) // an empty line follows, at once or after trailers
            return rest.find (blankLine, sizeEnd) != notFound ? std::optional (body) : std::nullopt;

        rest.remove_prefix (sizeEnd + lineEnd.size());

        if (rest.size() < size + lineEnd.size())
            break;

        if (rest.substr (size, lineEnd.size()) != lineEnd)
            throw Fault { "Invalid HTTP chunk ending." };

        body += rest.substr (0, size);
        rest.remove_prefix (size + lineEnd.size());
    }

    return {};
}

std::optional<std::string> readBody (std::string_view rest, const Framing& framing, bool closed)
{
    if (framing.chunked)
        return readChunks (rest);

    if (framing.length ? rest.size() < *framing.length : ! closed)
        return {};

    const auto body = rest.substr (0, framing.length.value_or (rest.size()));

    if (body.size() > longestBody)
        throw Fault { tooLarge };

    return std::string (body);
}

std::optional<std::string> readReply (std::string_view received, bool closed)
{
    if (received.size() > mostReceived)
        throw Fault { tooLarge };

    const auto headersEnd = received.find (blankLine);

    if (headersEnd == notFound)
    {
        if (closed || received.size() > longestHeaders)
            throw Fault { "Invalid HTTP headers." };

        return {};
    }

    const auto framing = readHeaders (received.substr (0, headersEnd));
    auto body = readBody (received.substr (headersEnd + blankLine.size()), framing, closed);

    if (! body && closed)
        throw Fault { "Truncated HTTP response." };

    return body;
}
}

int readHttpResponse (std::string_view received, bool connectionClosed, String& body, String& error)
{
    try
    {
        const auto bytes = readReply (received, connectionClosed);

        if (bytes)
            body = textFromDevice (*bytes);

        return bytes ? 1 : 0;
    }
    catch (const Fault& fault)
    {
        error = fault.text;
        return -1;
    }
}
