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

    /** Whether there are rules of other kinds, such as "g path" or "a:hover". */
    bool hasOtherRules() const { return hasOthers; }

    /** What the rules say of an element, in the form of its own style and with the strongest last. Nothing when that is
        longer than the limit. */
    std::optional<std::string> getDeclarations (const XmlElement&, size_t mostBytes) const;

private:
    struct Rule
    {
        std::string_view selector, declarations; // both lie in the text, which keeps the order of the rules
        int weight;
    };

    void addRule (std::string_view selector, std::string_view declarations);

    const std::string text;
    std::vector<Rule> rules; // sorted by their selectors
    bool hasOthers = false;

    JUCE_DECLARE_NON_COPYABLE (SvgStyleSheet)
};
