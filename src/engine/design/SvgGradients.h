#pragma once

#include "engine/design/SvgStyle.h"

/** The gradients of a drawing, by their IDs. */
class SvgGradients
{
public:
    /** Takes an element if it is a gradient. */
    void add (const XmlElement&);

    /** @param area        the shape, in its own units
        @param toDrawing   from those to the drawing's
        @returns what to fill the shape with in the drawing's units; nothing for a paint that names no gradient */
    std::optional<FillType> makeFill (const String& id, Rectangle<float> area, const AffineTransform& toDrawing,
                                      const SvgViewport&) const;

private:
    struct Gradient
    {
        const XmlElement* element;
        std::vector<std::pair<double, Colour>> stops;
    };

    /** The gradient and those that it refers to for what it does not say itself. */
    std::vector<const Gradient*> findChain (const String& id) const;

    std::map<String, Gradient> gradients;
};
