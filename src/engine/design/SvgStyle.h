#pragma once

#include "engine/design/SvgValues.h"
#include "engine/sheetbuild/geometry/LineOutline.h"

/** What an element says about itself, in its style or in attributes of their own. */
class SvgProperties
{
public:
    explicit SvgProperties (const XmlElement&);

    /** Empty when the element does not say it. */
    String get (const char* name) const;

    AffineTransform getTransform (const SvgViewport&) const;

private:
    const XmlElement& element;
    std::map<String, String> style;
};

/** What fills a shape or draws its line. */
struct SvgPaint
{
    /** Nothing for a text that is no paint. */
    static std::optional<SvgPaint> fromText (String);

    Colour getColour (Colour currentColour) const { return isCurrentColour ? currentColour : colour; }
    bool isNone() const { return gradient.isEmpty() && ! isCurrentColour && colour.isTransparent(); }

    String gradient; // its ID; the rest holds where there is none of that name
    bool isCurrentColour = false;
    Colour colour; // transparent for none
};

/** How an element is drawn, with what it has from those around it. */
struct SvgStyle
{
    SvgStyle() = default;

    /** Of an element that lies in one with that style. */
    SvgStyle (const SvgStyle& outer, const SvgProperties&, const SvgViewport&);

    /** Whether anything can be seen of an element and of what lies in it, which may be visible although the element is
        not. */
    bool isShown() const { return isDisplayed && opacity > 0; }

    SvgPaint fill { {}, false, Colours::black }, stroke;
    Colour colour = Colours::black;
    double fillOpacity = 1, strokeOpacity = 1, opacity = 1;
    bool isDisplayed = true, isVisible = true;
    bool fillsEvenOdd = false;
    bool lineKeepsWidth = false; // whatever transforms do to the shape
    std::shared_ptr<const LineStyle> line = std::make_shared<LineStyle>();
};
