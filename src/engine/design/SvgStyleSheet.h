#pragma once

#include "framework/core/toolkit.h"

#include <optional>
#include <string_view>

/** The style rules of a drawing. Each finds its elements by what they say of themselves, as those of drawing programs
    do: "path", ".a", "#b", "path.a" or "*". Rules that begin with '@' are passed over. */
class SvgStyleSheet
{
public:
    /** @param css  what all "style" elements hold, one after another */
    explicit SvgStyleSheet (const std::string& css);

    /** False when there are rules of other kinds, such as "g path" or "a:hover", or too many. */
    bool isUnderstood() const { return understood; }

    /** What the rules say of an element, in the form of its own style and with the strongest last. Nothing when that is
        longer than the limit, in bytes. */
    std::optional<std::string> getDeclarations (const XmlElement&, size_t limit) const;

private:
    struct Rule
    {
        std::string_view selector, declarations; // both lie in the text, which keeps the order of the rules
        int weight;
    };

    void addRule (std::string_view selector, std::string_view declarations);

    const std::string text;
    std::vector<Rule> rules; // sorted by their selectors
    bool understood = true;

    JUCE_DECLARE_NON_COPYABLE (SvgStyleSheet)
};
