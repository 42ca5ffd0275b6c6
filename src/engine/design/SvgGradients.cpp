#include "engine/design/SvgGradients.h"

namespace
{
constexpr size_t longestChain = 10;
constexpr size_t mostStops = 256; // every shape has a copy of them

std::vector<std::pair<double, Colour>> readStops (const XmlElement& gradient)
{
    std::vector<std::pair<double, Colour>> stops;
    double position = 0;

    for (auto* stop : gradient.getChildIterator())
    {
        if (stop->getTagNameWithoutNamespace() != "stop" || stops.size() == mostStops)
            continue;

        const SvgProperties properties (*stop);
        const SvgStyle own ({}, properties, {}); // for "color"
        const auto paint =
            SvgPaint::fromText (properties.get ("stop-color")).value_or (SvgPaint { {}, false, Colours::black });
        const auto opacity = readSvgFraction (properties.get ("stop-opacity")).value_or (1);
        position = jmax (position, readSvgFraction (properties.get ("offset")).value_or (0));
        stops.emplace_back (position, paint.getColour (own.colour).withMultipliedAlpha ((float) opacity));
    }

    return stops;
}

/** The toolkit wants a colour at both ends. */
ColourGradient makeColours (const std::vector<std::pair<double, Colour>>& stops)
{
    ColourGradient colours;
    colours.addColour (0, stops.front().second);

    for (auto& [position, colour] : stops)
        colours.addColour (position, colour);

    colours.addColour (1, stops.back().second);
    return colours;
}

/** The toolkit draws a linear gradient square to the line between its points, which a transform need not keep. */
void transformLine (ColourGradient& gradient, const AffineTransform& transform)
{
    const auto along = gradient.point2 - gradient.point1;
    const auto across = Point<float> (along.y, -along.x).transformedBy (transform.withAbsoluteTranslation (0, 0));
    gradient.point1.applyTransform (transform);
    gradient.point2.applyTransform (transform);
    gradient.point2 -=
        across * (across.getDotProduct (gradient.point2 - gradient.point1) / across.getDotProduct (across));
}
}

void SvgGradients::add (const XmlElement& element)
{
    const auto name = element.getTagNameWithoutNamespace();

    if (name == "linearGradient" || name == "radialGradient")
        gradients.insert ({ element.getStringAttribute ("id"), { &element, readStops (element) } });
}

std::vector<const SvgGradients::Gradient*> SvgGradients::findChain (const String& id) const
{
    std::vector<const Gradient*> chain;

    for (auto next = gradients.find (id); next != gradients.end() && chain.size() < longestChain;)
    {
        const auto& element = *next->second.element;
        chain.push_back (&next->second);
        next = gradients.find (readSvgLink (element));
    }

    return chain;
}

std::optional<FillType> SvgGradients::makeFill (const String& id, Rectangle<float> area,
                                                const AffineTransform& toDrawing, const SvgViewport& viewport) const
{
    const auto chain = findChain (id);

    if (chain.empty())
        return {};

    const auto find = [&chain] (auto&& isIn) { return std::find_if (chain.begin(), chain.end(), isIn); };
    const auto get = [&] (const char* name)
    {
        const auto found = find ([=] (auto* gradient) { return gradient->element->hasAttribute (name); });
        return found != chain.end() ? (*found)->element->getStringAttribute (name) : String();
    };

    const auto withStops = find ([] (auto* gradient) { return ! gradient->stops.empty(); });
    const bool isInUserSpace = get ("gradientUnits") == "userSpaceOnUse";

    if (withStops == chain.end() || (! isInUserSpace && area.isEmpty()))
        return FillType (Colours::transparentBlack);

    const auto size = isInUserSpace ? viewport : SvgViewport { 1, 1 };
    const auto point = [&] (const char* x, const char* y, const char* defaultX, const char* defaultY)
    {
        const auto read = [&] (const char* name, const char* otherwise, double whole)
        { return readSvgLength (get (name), whole).value_or (readSvgLength (otherwise, whole).value_or (0)); };
        return Point<double> (read (x, defaultX, size.width), read (y, defaultY, size.height)).toFloat();
    };

    auto transform = readSvgTransform (get ("gradientTransform"), viewport).value_or (AffineTransform());

    if (! isInUserSpace)
        transform = transform.scaled (area.getWidth(), area.getHeight()).translated (area.getPosition());

    transform = transform.followedBy (toDrawing);
    auto gradient = makeColours ((*withStops)->stops);
    gradient.isRadial = chain.front()->element->getTagNameWithoutNamespace() == "radialGradient";

    if (gradient.isRadial)
    {
        const auto radius = readSvgLength (get ("r"), size.getDiagonal()).value_or (size.getDiagonal() / 2);
        gradient.point1 = point ("cx", "cy", "50%", "50%");
        gradient.point2 = gradient.point1.translated ((float) radius, 0);
    }
    else
    {
        gradient.point1 = point ("x1", "y1", "0%", "0%");
        gradient.point2 = point ("x2", "y2", "100%", "0%");
    }

    if (gradient.point1 == gradient.point2 || transform.isSingularity())
        return FillType ((*withStops)->stops.back().second);

    FillType fill (gradient);

    if (gradient.isRadial)
        fill.transform = transform;
    else
        transformLine (*fill.gradient, transform);

    return fill;
}
