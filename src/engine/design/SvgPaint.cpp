#include "engine/design/SvgPaint.h"

namespace
{
/** What an element has from the elements around it, unless it says otherwise. */
struct Paint
{
    String fill { "black" }, stroke { "none" }, colour { "black" }, visibility, fillRule;

    void takeFrom (const XmlElement& element)
    {
        const auto style = StringArray::fromTokens (element.getStringAttribute ("style"), ";", "");

        const auto take = [&] (String& value, const char* name)
        {
            auto own = element.getStringAttribute (name).trim();

            for (const auto& property : style)
                if (property.upToFirstOccurrenceOf (":", false, false).trim() == name)
                    own = property.fromFirstOccurrenceOf (":", false, false).trim();

            if (own.isNotEmpty() && ! own.equalsIgnoreCase ("inherit")
                && ! (&value == &colour && isCurrentColour (own)))
                value = own;
        };

        take (fill, "fill");
        take (stroke, "stroke");
        take (colour, "color");
        take (visibility, "visibility");
        take (fillRule, "fill-rule");
    }

    /** The fill or the stroke in the words that the toolkit knows. */
    String resolve (const String& paint) const
    {
        const auto& plain = isCurrentColour (paint) ? colour : paint;
        const bool isHidden = visibility.equalsIgnoreCase ("hidden") || visibility.equalsIgnoreCase ("collapse");
        return isHidden || plain.equalsIgnoreCase ("transparent") ? "none" : plain;
    }

    static bool isCurrentColour (const String& paint) { return paint.equalsIgnoreCase ("currentColor"); }
};

void paintShape (XmlElement& shape, const Paint& paint)
{
    shape.setAttribute ("fill", paint.resolve (paint.fill));
    shape.setAttribute ("stroke", paint.resolve (paint.stroke));

    // The toolkit knows the rule for paths only.
    if (const auto name = shape.getTagNameWithoutNamespace();
        (name == "polygon" || name == "polyline") && paint.fillRule.equalsIgnoreCase ("evenodd"))
    {
        shape.setAttribute ("d", "M" + shape.getStringAttribute ("points") + (name == "polygon" ? "z" : ""));
        shape.setTagName ("path");
    }
}
} // namespace

void resolveSvgPaint (XmlElement& root)
{
    static const StringArray shapes { "path", "rect", "circle", "ellipse", "polygon", "polyline", "line" };

    for (std::vector<std::pair<XmlElement*, Paint>> pending { { &root, {} } }; ! pending.empty();)
    {
        auto [element, paint] = std::move (pending.back());
        pending.pop_back();
        paint.takeFrom (*element);

        if (shapes.contains (element->getTagNameWithoutNamespace()))
            paintShape (*element, paint);

        for (auto* child : element->getChildIterator())
            if (! child->isTextElement())
                pending.emplace_back (child, paint);
    }
}
