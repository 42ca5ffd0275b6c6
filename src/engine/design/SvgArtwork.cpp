#include "engine/design/SvgArtwork.h"
#include "engine/design/SvgPaint.h"
#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/Tangles.h"
#include "framework/core/OutsideText.h"

namespace
{
constexpr int maxElements = 10000;
constexpr int maxAttributeLength = 10000;
constexpr double maxDashes = 100000;       // of a drawing
constexpr double maxDashesOfShape = 10000; // uniting them takes far longer than drawing them

const String dashProperty ("stroke-dasharray");

const char* const subgroupID = "part of a long list";

const char* const notValid = "This file is not a valid SVG.";
const char* const tooManyElements = "This SVG contains too many elements.";

/** "0-10.5.5" becomes "0 -10.5 .5": the toolkit does not part all numbers that need no separator. */
String withSeparatedNumbers (const String& text)
{
    const auto isDigit = [] (char c) { return c >= '0' && c <= '9'; };
    std::string result;
    bool hasPoint = false;
    char previous = 0;

    for (auto c : text.toStdString())
    {
        const bool isNumberPart = isDigit (c) || c == '.' || c == 'e' || c == 'E';
        const bool startsNumber =
            ((c == '-' || c == '+') && (isDigit (previous) || previous == '.')) || (c == '.' && hasPoint);

        if (startsNumber)
            result += ' ';

        hasPoint = c == '.' || (hasPoint && isNumberPart);
        result += c;
        previous = c;
    }

    return String::fromUTF8 (result.data(), (int) result.size());
}

/** Checks the elements of a drawing, takes out what drawing programs store for themselves and puts right what the
   toolkit would misread. */
class SvgValidator
{
public:
    explicit SvgValidator (const XmlElement& root)
        : rootPrefix (getPrefix (root))
    {
    }

    /** An empty text when the element and everything below it can be imported. */
    String validate (XmlElement& element)
    {
        static const StringArray silent { "metadata", "title", "desc" };
        static const StringArray supported { "svg",     "g",        "path", "rect", "circle",         "ellipse",
                                             "polygon", "polyline", "line", "defs", "linearGradient", "radialGradient",
                                             "stop" };

        if (++numElements > maxElements)
            return tooManyElements;

        const auto name = element.getTagNameWithoutNamespace();

        if (silent.contains (name))
            return {};

        if (! supported.contains (name))
            return "SVG element '" + name + "' is not supported yet. Convert it to paths before importing.";

        for (auto* effect : { "clip-path", "mask", "filter" })
            if (element.hasAttribute (effect) || element.getStringAttribute ("style").contains (effect))
                return "Flatten SVG clipping, masks and filters into paths before importing.";

        // The toolkit reads these over and over again.
        for (auto* attribute : { "style", "transform", "gradientTransform" })
            if (element.getStringAttribute (attribute).length() > maxAttributeLength)
                return notValid;

        // The style attribute wins over a plain one, which the toolkit looks at first.
        for (const auto& property : StringArray::fromTokens (element.getStringAttribute ("style"), ";", ""))
            element.removeAttribute (property.upToFirstOccurrenceOf (":", false, false).trim());

        for (auto* numbers : { "d", "points", "transform", "gradientTransform" })
            if (element.hasAttribute (numbers))
                element.setAttribute (numbers, withSeparatedNumbers (element.getStringAttribute (numbers)));

        for (auto* child = element.getFirstChildElement(); child != nullptr;)
        {
            auto* next = child->getNextElement();

            if (! child->isTextElement())
            {
                const auto error = isForeign (*child) ? remove (element, *child) : validate (*child);

                if (error.isNotEmpty())
                    return error;
            }

            child = next;
        }

        return {};
    }

private:
    static String getPrefix (const XmlElement& element)
    {
        return element.getTagName().upToLastOccurrenceOf (":", false, false);
    }

    bool isForeign (const XmlElement& element) const
    {
        return element.getTagName().containsChar (':') && getPrefix (element) != "svg"
               && getPrefix (element) != rootPrefix;
    }

    String remove (XmlElement& parent, XmlElement& child)
    {
        parent.removeChildElement (&child, true);
        return ++numElements > maxElements ? tooManyElements : "";
    }

    const String rootPrefix;
    int numElements = 0;
};

/** The toolkit measures all of a group again for every element that it adds, so long lists are put into subgroups. */
void nestLongLists (XmlElement& element)
{
    constexpr int longestList = 32;

    if (! (element.hasTagNameIgnoringNamespace ("svg") || element.hasTagNameIgnoringNamespace ("g")))
        return;

    for (auto* child : element.getChildIterator())
        nestLongLists (*child);

    while (element.getNumChildElements() > longestList)
    {
        std::vector<std::unique_ptr<XmlElement>> groups;

        for (int i = 0; auto* child = element.getFirstChildElement(); ++i)
        {
            if (i % longestList == 0)
                groups.emplace_back (std::make_unique<XmlElement> ("g"))->setAttribute ("id", subgroupID);

            element.removeChildElement (child, false);
            groups.back()->addChildElement (child);
        }

        for (auto& group : groups)
            element.addChildElement (group.release());
    }
}

bool isEngravingGrey (const FillType& fill)
{
    const auto isMiddle = [] (int channel) { return std::abs (channel - 128) <= 8; };
    return fill.isColour() && fill.colour.getAlpha() > 0 && isMiddle (fill.colour.getRed())
           && isMiddle (fill.colour.getGreen()) && isMiddle (fill.colour.getBlue());
}

double getTotalLength (const Drawable& drawable)
{
    if (auto* shape = dynamic_cast<const DrawablePath*> (&drawable))
        return shape->getPath().getLength();

    double length = 0;

    for (auto* child : drawable.getChildren())
        if (auto* childDrawable = dynamic_cast<const Drawable*> (child))
            length += getTotalLength (*childDrawable);

    return length;
}

/** The length after which a dash pattern repeats; 0 when that cannot be told. */
double getDashPeriod (const String& list)
{
    double period = 0;

    for (const auto& length : StringArray::fromTokens (list, " ,\t\r\n", ""))
        if (const auto value = length.getDoubleValue(); length.isNotEmpty())
            period += value > 0 ? value : 0.001; // as the toolkit draws dots

    return list.containsChar ('%') ? 0 : period;
}

/** Makes all lines of a drawing solid.
    @returns the length after which the finest pattern repeated, the largest number when there was none */
double removeDashes (XmlElement& element)
{
    auto shortest = std::numeric_limits<double>::max();
    const auto style = element.getStringAttribute ("style");

    for (const auto& list :
         { element.getStringAttribute (dashProperty),
           style.fromFirstOccurrenceOf (dashProperty, false, false).trimCharactersAtStart (" \t\r\n:") })
    {
        const auto value = list.upToFirstOccurrenceOf (";", false, false).trim();

        if (value.isNotEmpty() && value != "none" && value != "inherit")
            shortest = jmin (shortest, getDashPeriod (value));
    }

    element.removeAttribute (dashProperty);

    if (style.contains (dashProperty))
        element.setAttribute ("style", style.replace (dashProperty, "no-dashes"));

    for (auto* child : element.getChildIterator())
        shortest = jmin (shortest, removeDashes (*child));

    return shortest;
}

/** The toolkit would run dashes on from one sub-path to the next. */
std::vector<Path> splitIntoSubPaths (const Path& path)
{
    std::vector<Path> parts;

    for (Path::Iterator e (path); e.next();)
    {
        if (e.elementType == Path::Iterator::startNewSubPath || parts.empty())
            parts.emplace_back();

        auto& part = parts.back();

        switch (e.elementType)
        {
            case Path::Iterator::startNewSubPath: part.startNewSubPath (e.x1, e.y1); break;
            case Path::Iterator::lineTo: part.lineTo (e.x1, e.y1); break;
            case Path::Iterator::quadraticTo: part.quadraticTo (e.x1, e.y1, e.x2, e.y2); break;
            case Path::Iterator::cubicTo: part.cubicTo (e.x1, e.y1, e.x2, e.y2, e.x3, e.y3); break;
            case Path::Iterator::closePath: part.closeSubPath(); break;
        }
    }

    return parts;
}

/** The area of a stroke, in parts when it crosses itself all over. */
std::vector<Path> getStrokeOutlines (const DrawablePath& drawable)
{
    constexpr float accuracy = 4.0f;
    const auto& dashes = drawable.getDashLengths();
    const auto& stroke = drawable.getStrokeType();
    const auto period = std::accumulate (dashes.begin(), dashes.end(), 0.0f);
    Path outline;

    // Dashes that lie one over another count more than once.
    if (dashes.isEmpty()
        || drawable.getPath().getLength() / period * jmax (1.0f, stroke.getStrokeThickness() / period)
               > maxDashesOfShape)
    {
        stroke.createStrokedPath (outline, drawable.getPath(), {}, accuracy);
        return isTangled (outline) ? strokeInParts (drawable.getPath(), stroke, accuracy) : std::vector { outline };
    }

    for (const auto& line : splitIntoSubPaths (drawable.getPath()))
    {
        Path dashed;
        stroke.createDashedStroke (dashed, line, dashes.begin(), dashes.size(), {}, accuracy);
        outline.addPath (dashed);
    }

    return isTangled (outline) ? splitIntoSubPaths (outline) : std::vector { outline };
}

void collectShapes (const Drawable& drawable, const AffineTransform& parentTransform, SvgShapes& shapes)
{
    SharedCancel::checkCurrent();

    if (drawable.getAlpha() <= 0 || (drawable.getParentComponent() != nullptr && ! drawable.isVisible()))
        return;

    // That of a subgroup is nothing but rounding, which could part shapes that abut.
    const auto transform = drawable.getComponentID() == subgroupID
                               ? parentTransform
                               : drawable.getTransform().followedBy (parentTransform);

    if (auto* shape = dynamic_cast<const DrawablePath*> (&drawable))
    {
        const auto add = [&] (Path path, std::vector<Path>& kind)
        {
            path.applyTransform (transform);
            shapes.allPaths.push_back (path);
            kind.push_back (std::move (path));
        };

        if (! shape->getFill().isInvisible())
            add (shape->getPath(), isEngravingGrey (shape->getFill()) ? shapes.engravePaths : shapes.outlinePaths);

        if (shape->getStrokeType().getStrokeThickness() > 0 && ! shape->getStrokeFill().isInvisible())
            for (auto& outline : getStrokeOutlines (*shape))
                add (std::move (outline), shapes.outlinePaths);
    }
    else
    {
        for (auto* child : drawable.getChildren())
            if (auto* childDrawable = dynamic_cast<const Drawable*> (child))
                collectShapes (*childDrawable, transform, shapes);
    }
}

/** False with the error set when the paths cannot be united, as when their coordinates are absurd. */
bool unite (const std::vector<Path>& paths, Path& result, String& error, const CancelCallback& cancelled)
{
    try
    {
        result = paths.empty() ? Path() : unionTangledPaths (paths, cancelled);
        return true;
    }
    catch (const Cancelled&)
    {
        throw;
    }
    catch (const std::runtime_error& e)
    {
        error = e.what();
        return false;
    }
}

bool uniteVisible (const std::vector<Path>& paths, Path& outline, String& error, const CancelCallback& cancelled)
{
    if (! unite (paths, outline, error, cancelled))
        return false;

    if (! outline.isEmpty())
        return true;

    error = "This SVG contains no visible filled or stroked paths.";
    return false;
}
} // namespace

//==============================================================================
std::unique_ptr<Drawable> loadSvgDrawable (const String& svgText, String& error)
{
    const auto refuse = [&error] (const char* message)
    {
        error = message;
        return nullptr;
    };

    if ((int64) svgText.getNumBytesAsUTF8() > maxSvgBytes)
        return refuse ("Choose an SVG smaller than 2 MB.");

    bool tooDeep = false;
    const auto xml = parseXmlText (svgText, maxElements, &tooDeep);

    if (tooDeep)
        return refuse (tooManyElements);

    if (xml == nullptr || ! xml->getTagNameWithoutNamespace().equalsIgnoreCase ("svg"))
        return refuse (notValid);

    error = SvgValidator (*xml).validate (*xml);

    if (error.isNotEmpty())
        return nullptr;

    resolveSvgPaint (*xml);
    nestLongLists (*xml);
    SharedCancel::checkCurrent();

    // A few characters can ask for billions of dashes; such a drawing keeps solid lines.
    auto solid = std::make_unique<XmlElement> (*xml);
    const auto dashPeriod = removeDashes (*solid);
    auto drawable = Drawable::createFromSVG (*solid);
    SharedCancel::checkCurrent();

    if (drawable != nullptr && dashPeriod < std::numeric_limits<double>::max()
        && getTotalLength (*drawable) / dashPeriod < maxDashes)
        drawable = Drawable::createFromSVG (*xml);

    const auto bounds = drawable != nullptr ? drawable->getDrawableBounds() : Rectangle<float>();

    if (! (bounds.getWidth() > 0 && bounds.getHeight() > 0 && bounds.isFinite()))
        return refuse ("The SVG contains no visible vector artwork.");

    return drawable;
}

bool looksLikeSvg (const MemoryBlock& block)
{
    const std::string_view data (static_cast<const char*> (block.getData()), jmin (block.getSize(), (size_t) 16384));
    const auto isSpace = [] (char c) { return c == ' ' || (c >= 9 && c <= 13); };
    const auto isNameCharacter = [] (char c)
    {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '-'
               || c == '.';
    };

    size_t start = data.substr (0, 3) == "\xef\xbb\xbf" ? 3 : 0;

    while (start < data.size() && isSpace (data[start]))
        ++start;

    if (start + 4 > data.size() || data[start] != '<')
        return false;

    const auto text = data.substr (start);

    if (text.find ("<svg") != std::string_view::npos)
        return true;

    // The tag may have a namespace prefix.
    for (auto colon = text.find (":svg"); colon != std::string_view::npos; colon = text.find (":svg", colon + 1))
    {
        auto prefix = colon;

        while (prefix > 1 && isNameCharacter (text[prefix - 1]))
            --prefix;

        const auto end = colon + 4;

        if (prefix < colon && text[prefix - 1] == '<'
            && (end == text.size() || isSpace (text[end]) || text[end] == '>' || text[end] == '/'))
            return true;
    }

    return false;
}

bool visitSvgDrawables (const String& svgText, SvgShapes& shapes, String& error, const CancelCallback& cancelled)
{
    throwIfCancelled (cancelled);

    // Drawables are components.
    const MessageManagerLock lock (Thread::getCurrentThread());

    if (! lock.lockWasGained())
        throw Cancelled();

    try
    {
        const SharedCancel cancel (cancelled);
        const auto drawable = loadSvgDrawable (svgText, error);

        if (drawable != nullptr)
            collectShapes (*drawable, {}, shapes);

        return drawable != nullptr;
    }
    catch (const Cancelled&)
    {
        throw;
    }
    catch (const std::runtime_error& e)
    {
        error = e.what();
        return false;
    }
}

//==============================================================================
bool loadSvgOutlineOnly (const String& svgText, Path& outline, String& error, const CancelCallback& cancelled)
{
    SvgShapes shapes;
    return visitSvgDrawables (svgText, shapes, error, cancelled)
           && uniteVisible (shapes.allPaths, outline, error, cancelled);
}

bool loadSvgOutline (const String& svgText, Path& outline, Path& engrave, String& error,
                     const CancelCallback& cancelled)
{
    SvgShapes shapes;
    return visitSvgDrawables (svgText, shapes, error, cancelled)
           && uniteVisible (shapes.allPaths, outline, error, cancelled)
           && unite (shapes.engravePaths, engrave, error, cancelled);
}

bool loadSvgOutlineAndEngrave (const String& svgText, Path& outline, Path& engrave, String& error,
                               const CancelCallback& cancelled)
{
    SvgShapes shapes;
    return visitSvgDrawables (svgText, shapes, error, cancelled)
           && uniteVisible (shapes.outlinePaths.empty() ? shapes.allPaths : shapes.outlinePaths, outline, error,
                            cancelled)
           && unite (shapes.engravePaths, engrave, error, cancelled);
}
