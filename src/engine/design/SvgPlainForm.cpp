#include "engine/design/SvgPlainForm.h"

#include "engine/design/SvgStyle.h"
#include "engine/design/SvgStyleSheet.h"
#include "engine/sheetbuild/SharedCancel.h"
#include "framework/core/OutsideText.h"

namespace
{
constexpr int maxElements = 10000;
constexpr int maxAttributes = 1000; // of one element; the toolkit looks for each from the first on
constexpr int maxAttributeLength = 10000;
constexpr size_t maxRuleBytes = 8 << 20; // what style rules may add to a drawing

const char* const notValid = "This file is not a valid SVG.";
const char* const tooManyElements = "This SVG contains too many elements.";

/** What drawing programs store for themselves. */
bool isForeign (const XmlElement& element, const XmlElement& parent)
{
    const auto& name = element.getTagName();
    return name.containsChar (':') && ! name.startsWith ("svg:")
           && ! parent.getTagName().startsWith (name.upToFirstOccurrenceOf (":", true, false));
}

bool hasLetters (const XmlElement& element)
{
    const auto children = element.getChildIterator();
    return element.isTextElement()
               ? element.getText().containsNonWhitespaceChars()
               : std::any_of (children.begin(), children.end(), [] (auto* child) { return hasLetters (*child); });
}

bool drawsNothing (const XmlElement& element)
{
    static const StringArray silent { "metadata",         "title",         "desc",      "style",       "script",
                                      "flowRoot",         "font",          "font-face", "animate",     "animateColor",
                                      "animateTransform", "animateMotion", "set",       "view",        "cursor",
                                      "color-profile",    "foreignObject", "namedview", "description", "author",
                                      "xpacket" };
    const auto name = element.getTagNameWithoutNamespace();
    return silent.contains (name) || (name == "text" && ! hasLetters (element));
}

/** Clips are read. All else that is drawn only where something refers to it has no user, or the drawing is refused. */
bool isRead (const XmlElement& element)
{
    return ! isSvgDefinition (element) || element.getTagNameWithoutNamespace() == "clipPath";
}

/** Of the choices in a "switch" the first is drawn that asks for nothing. */
bool asksForSomething (const XmlElement& element)
{
    return element.hasAttribute ("requiredExtensions") || element.hasAttribute ("requiredFeatures")
           || element.hasAttribute ("systemLanguage");
}

//==============================================================================
/** Collects the IDs to which the elements of a drawing refer, "url(#id)" or "#id", without those that only definitions
    and hidden elements need. A colour among them does no harm. */
void findReferences (const XmlElement& element, const SvgStyle& outer, std::set<String>& ids)
{
    if (isSvgDefinition (element))
        return;

    const SvgStyle style (outer, SvgProperties (element), {});

    for (int i = 0; style.isShown() && i < element.getNumAttributes(); ++i)
    {
        const std::string_view text (element.getAttributeValue (i).toRawUTF8());

        for (auto at = text.find ('#'); at != text.npos; at = text.find ('#', at + 1))
        {
            const auto id = text.substr (at + 1, text.find_first_of ("#)\"'; ", at + 1) - at - 1);
            ids.insert (String::fromUTF8 (id.data(), (int) id.size()));
        }
    }

    for (auto* child : element.getChildIterator())
        findReferences (*child, style, ids);
}

/** Whether something outside refers to an element or to what lies in it. */
bool isReferredTo (const XmlElement& element, const std::set<String>& ids)
{
    const auto children = element.getChildIterator();
    return (element.hasAttribute ("id") && ids.count (element.getStringAttribute ("id")) > 0)
           || std::any_of (children.begin(), children.end(), [&] (auto* child) { return isReferredTo (*child, ids); });
}

void removeUnused (XmlElement& element, const std::set<String>& references)
{
    for (auto* child = element.getFirstChildElement(); child != nullptr;)
    {
        auto* next = child->getNextElement();

        if (! isSvgDefinition (*child))
            removeUnused (*child, references);
        else if (! isReferredTo (*child, references))
            element.removeChildElement (child, true);

        child = next;
    }
}

//==============================================================================
void keepRules (const XmlElement& style, std::string& rules)
{
    const auto type = style.getStringAttribute ("type");

    if (type.isEmpty() || type.startsWithIgnoreCase ("text/css"))
        for (auto* child : style.getChildIterator())
            if (child->isTextElement())
                rules += child->getText().toRawUTF8();

    rules += '\n';
}

/** Takes out what draws nothing, and the style rules with it. Returns what is wrong with the drawing, or null. */
const char* clean (XmlElement& element, int& numElements, std::string& rules)
{
    SharedCancel::checkCurrent();

    if (element.getNumAttributes() > maxAttributes)
        return notValid;

    for (auto* attribute : { "style", "transform", "gradientTransform", "class" })
        if (element.getStringAttribute (attribute).length() > maxAttributeLength)
            return notValid;

    const auto name = element.getTagNameWithoutNamespace();
    const bool isChoice = name == "switch";
    bool isChosen = false;

    for (auto* next = element.getFirstChildElement(); next != nullptr;)
    {
        auto& child = *next;
        next = child.getNextElement();

        if (child.isTextElement())
            continue;

        if (++numElements > maxElements)
            return tooManyElements;

        const bool isOurs = ! isForeign (child, element);

        if (isOurs && child.getTagNameWithoutNamespace() == "style")
            keepRules (child, rules);

        if (! isOurs || drawsNothing (child) || (isChoice && (isChosen || asksForSomething (child))))
        {
            element.removeChildElement (&child, true);
        }
        else if (isRead (child))
        {
            isChosen = true;

            if (const auto* refusal = clean (child, numElements, rules))
                return refusal;
        }
    }

    if (isChoice || name == "a")
        element.setTagName ("g");

    return nullptr;
}

/** Puts what the rules say of an element in front of its own style. False when that gets too long. */
bool applyRules (const SvgStyleSheet& sheet, XmlElement& element, size_t& bytesLeft)
{
    const auto declarations = sheet.getDeclarations (element, jmin (bytesLeft, (size_t) maxAttributeLength));

    if (! declarations)
        return false;

    if (! declarations->empty())
        element.setAttribute ("style", String::fromUTF8 (declarations->data(), (int) declarations->size())
                                           + element.getStringAttribute ("style"));

    bytesLeft -= declarations->size();
    const auto children = element.getChildIterator();
    return ! isRead (element)
           || std::all_of (children.begin(), children.end(),
                           [&] (auto* child)
                           { return child->isTextElement() || applyRules (sheet, *child, bytesLeft); });
}
} // namespace

bool isSvgDefinition (const XmlElement& element)
{
    static const StringArray definitions { "marker", "pattern", "clipPath", "mask", "filter", "symbol" };
    return definitions.contains (element.getTagNameWithoutNamespace());
}

std::unique_ptr<XmlElement> parsePlainSvg (const String& text, String& error)
{
    const auto refuse = [&error] (const char* message)
    {
        error = message;
        return nullptr;
    };

    bool tooDeep = false;
    auto xml = parseXmlText (text, maxElements, &tooDeep);

    if (tooDeep)
        return refuse (tooManyElements);

    if (xml == nullptr || ! xml->getTagNameWithoutNamespace().equalsIgnoreCase ("svg"))
        return refuse (notValid);

    int numElements = 1;
    std::string rules;

    if (const auto* refusal = clean (*xml, numElements, rules))
        return refuse (refusal);

    const SvgStyleSheet sheet (rules);
    auto bytesLeft = maxRuleBytes;

    if (! sheet.isUnderstood() || ! applyRules (sheet, *xml, bytesLeft))
        return refuse ("Save this SVG without style sheets (presentation attributes) before importing.");

    // A drawing is never hidden as a whole.
    xml->setAttribute ("style", xml->getStringAttribute ("style") + ";display:inline!important");

    std::set<String> references;
    findReferences (*xml, {}, references);
    removeUnused (*xml, references);
    return xml;
}
