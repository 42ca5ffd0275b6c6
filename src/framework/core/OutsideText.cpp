#include "framework/core/OutsideText.h"

#include <string_view>

namespace
{
constexpr size_t maxExpandedBytes = 8 << 20;
constexpr size_t maxReferenceLength = 200;
constexpr auto nowhere = std::string_view::npos;

/** Writes an XML text again as tags and characters alone: without comments, processing instructions and document type,
    and with its own entities expanded. Every '<' of the copy begins a tag that was counted, so the toolkit's parser,
    which reads on after an error, cannot find more levels in it than were seen here. */
class PlainXml
{
public:
    PlainXml (std::string_view text, int nestingLimit)
        : rest (text)
    {
        copy.reserve (text.size());

        while (! rest.empty() && ! refused && ! tooDeep)
        {
            copyNext();
            tooDeep = depth > nestingLimit;
        }
    }

    std::string copy;
    bool refused = false, tooDeep = false;

private:
    void copyNext()
    {
        if (skip ("<!--"))
            takeUpTo ("-->");
        else if (skip ("<?"))
            takeUpTo ("?>");
        else if (skip ("<![CDATA["))
            copyEscaped (takeUpTo ("]]>"));
        else if (skip ("<!DOCTYPE"))
            inDocumentType = endsWith (takeMarkup ("[>"), '[');
        else if (skip ("<!ENTITY"))
            declareEntity (takeMarkup (">"));
        else if (skip ("<!"))
            takeMarkup (">");
        else if (inDocumentType)
            skipInDocumentType();
        else if (skip ("</"))
            copyEndTag();
        else if (skip ("<"))
            copyStartTag();
        else
            copyCharacters (take (rest.find ('<')));
    }

    void skipInDocumentType()
    {
        if (take (1) == "]")
        {
            takeUpTo (">");
            inDocumentType = false;
        }
    }

    void copyStartTag()
    {
        const auto tag = takeMarkup (">");

        // An entity in the place of the name could make a comment of the tag.
        refused = refused || tag.substr (0, 1) == "&";
        copy += '<';
        copyCharacters (tag);

        if (! endsWith (tag.substr (0, tag.size() - 1), '/'))
            ++depth;
    }

    void copyEndTag()
    {
        takeUpTo (">");
        copy += "</>"; // the toolkit does not read the name
        depth = jmax (0, depth - 1);
    }

    void declareEntity (std::string_view declaration)
    {
        const auto nameStart = jmin (declaration.find_first_not_of (" \t\r\n"), declaration.size());
        const auto nameEnd = declaration.find_first_of (" \t\r\n", nameStart);
        const auto open = declaration.find_first_not_of (" \t\r\n", nameEnd);

        if (declaration.find_first_of ("<&%") != nowhere)
            refused = true;
        else if (open != nowhere && (declaration[open] == '"' || declaration[open] == '\''))
            entities.emplace (declaration.substr (nameStart, nameEnd - nameStart),
                              declaration.substr (open + 1, declaration.find (declaration[open], open + 1) - open - 1));
    }

    void copyCharacters (std::string_view text)
    {
        for (size_t special; ! refused && (special = findEither (text, '<', '&')) != nowhere;)
        {
            copy += text.substr (0, special);
            text.remove_prefix (special);
            text.remove_prefix (copySpecial (text));
        }

        copy += text;
    }

    /** The text begins with '<' or '&'; returns how much of it was used. */
    size_t copySpecial (std::string_view text)
    {
        const auto end = text[0] == '&' ? text.substr (0, maxReferenceLength).find (';') : nowhere;
        const auto name = end != nowhere ? text.substr (1, end - 1) : std::string_view();

        if (const auto entity = entities.find (name); entity != entities.end() && ! name.empty())
        {
            expandedBytes += entity->second.size();
            refused = refused || expandedBytes > maxExpandedBytes;
            copyEscaped (entity->second);
            return end + 1;
        }

        if (! isReferenceName (name))
        {
            copyEscaped (text.substr (0, 1));
            return 1;
        }

        copy += text.substr (0, end + 1);
        return end + 1;
    }

    void copyEscaped (std::string_view text)
    {
        for (auto c : text)
        {
            if (c == '<' || c == '>' || c == '&' || c == '"' || c == '\'')
                copy += "&#" + std::to_string (c) + ";";
            else
                copy += c;
        }
    }

    /** Up to and with the first of those characters that stands outside quotes. */
    std::string_view takeMarkup (std::string_view ends)
    {
        for (size_t i = 0; i < rest.size(); ++i)
        {
            if (ends.find (rest[i]) != nowhere)
                return take (i + 1);

            if ((rest[i] == '"' || rest[i] == '\'') && (i = rest.find (rest[i], i + 1)) == nowhere)
                break;
        }

        refused = true;
        return {};
    }

    std::string_view takeUpTo (std::string_view end)
    {
        const auto before = take (rest.find (end));

        // A comment that is left open behind the last tag does no harm.
        if (! skip (end) && depth > 0)
            refused = true;

        return before;
    }

    std::string_view take (size_t count)
    {
        const auto taken = rest.substr (0, count);
        rest.remove_prefix (taken.size());
        return taken;
    }

    /** Keywords are given in capitals and found in any case. */
    bool skip (std::string_view start)
    {
        const auto same = [] (char wanted, char c) { return wanted == (c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c); };
        const bool found = rest.size() >= start.size() && std::equal (start.begin(), start.end(), rest.begin(), same);
        rest.remove_prefix (found ? start.size() : 0);
        return found;
    }

    static bool endsWith (std::string_view text, char c) { return ! text.empty() && text.back() == c; }

    static size_t findEither (std::string_view text, char a, char b)
    {
        const auto found = std::find_if (text.begin(), text.end(), [=] (char c) { return c == a || c == b; });
        return found != text.end() ? (size_t) (found - text.begin()) : nowhere;
    }

    static bool isReferenceName (std::string_view name)
    {
        const auto holdsOnly = [name] (size_t start, size_t most, const char* characters) {
            return name.size() > start && name.size() <= start + most
                   && name.find_first_not_of (characters, start) == nowhere;
        };

        if (name.substr (0, 2) == "#x" || name.substr (0, 2) == "#X")
            return holdsOnly (2, 8, "0123456789abcdefABCDEF");

        if (name.substr (0, 1) == "#")
            return holdsOnly (1, 12, "0123456789");

        return holdsOnly (0, maxReferenceLength, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-.:");
    }

    std::string_view rest;
    std::map<std::string_view, std::string_view> entities;
    size_t expandedBytes = 0;
    int depth = 0;
    bool inDocumentType = false;
};

bool jsonNestsTooDeep (std::string_view text)
{
    int depth = 0;
    char quote = 0;

    for (size_t i = 0; i < text.size() && depth <= usualNestingLimit; ++i)
    {
        const auto c = text[i];

        if (quote != 0 && c == '\\')
            ++i;
        else if (quote != 0)
            quote = c == quote ? 0 : quote;
        else if (c == '"' || c == '\'')
            quote = c;
        else if (c == '{' || c == '[')
            ++depth;
        else if (c == '}' || c == ']')
            --depth;
    }

    return depth > usualNestingLimit;
}

std::string_view bytesOf (const String& text) { return { text.toRawUTF8(), text.getNumBytesAsUTF8() }; }

/** The toolkit steps over what follows a broken character, even over the start of a tag. */
bool hasWholeCharacters (std::string_view text)
{
    return CharPointer_UTF8::isValidString (text.data(), (int) text.size());
}
} // namespace

std::unique_ptr<XmlElement> parseXmlText (const String& text, int nestingLimit, bool* tooDeep)
{
    const PlainXml plain (bytesOf (text), nestingLimit);

    if (tooDeep != nullptr)
        *tooDeep = plain.tooDeep;

    if (plain.refused || plain.tooDeep || ! hasWholeCharacters (plain.copy))
        return nullptr;

    return parseXML (String::fromUTF8 (plain.copy.data(), (int) plain.copy.size()));
}

var parseJsonText (const String& text)
{
    const auto bytes = bytesOf (text);
    return hasWholeCharacters (bytes) && ! jsonNestsTooDeep (bytes) ? JSON::parse (text) : var();
}
