#include "engine/design/SvgStyleSheet.h"

namespace
{
constexpr auto nowhere = std::string_view::npos;
constexpr const char* blanks = " \t\r\n\f";
constexpr size_t mostBytes = 2 << 20;

std::string withoutComments (std::string_view css)
{
    std::string result;

    while (! css.empty())
    {
        const auto open = css.find ("/*");
        const auto close = open != nowhere ? css.find ("*/", open + 2) : nowhere;
        result.append (css.substr (0, open)).append (" ");
        css.remove_prefix (close != nowhere ? close + 2 : css.size());
    }

    return result;
}

std::string_view trimmed (std::string_view text)
{
    text.remove_prefix (jmin (text.find_first_not_of (blanks), text.size()));
    return text.substr (0, text.find_last_not_of (blanks) + 1);
}

/** Takes all up to one of those characters, or up to the end. In quotes and inner blocks it does not count. */
std::string_view takeUpTo (std::string_view& rest, std::string_view ends)
{
    size_t length = 0;
    int depth = 0;

    for (char quote = 0; length < rest.size(); ++length)
    {
        const auto c = rest[length];

        if (quote != 0)
            quote = c == quote || c == '\n' ? 0 : quote;
        else if (depth == 0 && ends.find (c) != nowhere)
            break;
        else if (c == '"' || c == '\'')
            quote = c;
        else
            depth += c == '{' ? 1 : c == '}' ? -1 : 0;
    }

    const auto taken = rest.substr (0, length);
    rest.remove_prefix (length);
    return taken;
}

bool skip (std::string_view& rest, char c)
{
    const bool found = ! rest.empty() && rest[0] == c;
    rest.remove_prefix (found ? 1 : 0);
    return found;
}

bool isName (std::string_view text)
{
    return ! text.empty()
           && std::all_of (text.begin(), text.end(),
                           [] (char c)
                           {
                               return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9')
                                      || c == '-' || c == '_' || (c & 0x80) != 0;
                           });
}

std::string_view bytesOf (const String& text) { return text.toRawUTF8(); }
}

SvgStyleSheet::SvgStyleSheet (const std::string& css)
    : text (withoutComments (css))
    , understood (css.size() <= mostBytes)
{
    for (std::string_view rest (text); understood && ! rest.empty();)
    {
        auto selectors = trimmed (takeUpTo (rest, "{;"));

        if (skip (rest, ';') || ! skip (rest, '{'))
            continue;

        const auto declarations = trimmed (takeUpTo (rest, "}"));
        skip (rest, '}');

        if (declarations.empty() || selectors.substr (0, 1) == "@")
            continue;

        do
            addRule (trimmed (takeUpTo (selectors, ",")), declarations);
        while (skip (selectors, ','));
    }

    std::sort (rules.begin(), rules.end(), [] (auto& a, auto& b) { return a.selector < b.selector; });
}

void SvgStyleSheet::addRule (std::string_view selector, std::string_view declarations)
{
    const auto mark = jmin (selector.find_first_of (".#"), selector.size());
    const auto element = selector.substr (0, mark), label = selector.substr (mark);
    const bool isForAll = element.empty() || element == "*";
    const int labelWeight = label.empty() ? 0 : label[0] == '.' ? 2 : 4;

    if ((isForAll || isName (element)) && (label.empty() ? ! element.empty() : isName (label.substr (1))))
        rules.push_back (
            { isForAll && ! label.empty() ? label : selector, declarations, labelWeight + (isForAll ? 0 : 1) });
    else
        understood = false;
}

std::optional<std::string> SvgStyleSheet::getDeclarations (const XmlElement& element, size_t limit) const
{
    std::vector<const Rule*> found;
    size_t numBytes = 0;

    const auto find = [&] (const std::string& selector)
    {
        auto rule = std::lower_bound (rules.begin(), rules.end(), selector,
                                      [] (auto& r, auto& wanted) { return r.selector < wanted; });

        for (; rule != rules.end() && rule->selector == selector && numBytes <= limit; ++rule)
        {
            found.push_back (&*rule);
            numBytes += rule->declarations.size() + 1;
        }
    };

    const auto name = element.getTagNameWithoutNamespace().toStdString();
    const auto findLabel = [&] (std::string label)
    {
        find (label);
        find (name + label);
    };

    find ("*");
    find (name);

    if (const auto id = bytesOf (element.getStringAttribute ("id")); ! id.empty())
        findLabel ("#" + std::string (id));

    for (auto classes = bytesOf (element.getStringAttribute ("class")); ! (classes = trimmed (classes)).empty();)
    {
        const auto length = jmin (classes.find_first_of (blanks), classes.size());
        findLabel ("." + std::string (classes.substr (0, length)));
        classes.remove_prefix (length);
    }

    if (numBytes > limit)
        return {};

    std::sort (
        found.begin(), found.end(),
        [] (auto* a, auto* b)
        { return std::tuple (a->weight, a->declarations.data()) < std::tuple (b->weight, b->declarations.data()); });

    std::string result;

    for (auto* rule : found)
        result.append (rule->declarations).append (";");

    return result;
}
