#pragma once

#include "engine/design/SvgStyle.h"

/** The clips of a drawing. Drawing programs put rectangles as clips round what lies in them anyway; the reader sees
    whether one hides anything. */
class SvgClips
{
public:
    explicit SvgClips (const XmlElement& root) { findIn (root); }

    /** What its clip leaves of an element, in the drawing's units: a rectangle, or none of it where the clip has
       another form. Nothing when the element has no clip. */
    std::optional<Rectangle<float>> getVisibleArea (const SvgProperties&, const SvgViewport&,
                                                    const AffineTransform& toDrawing) const;

private:
    void findIn (const XmlElement&);
    const XmlElement* findContent (const XmlElement& clipOrUse) const;

    std::map<String, const XmlElement*> elements; // by ID, the first of each
};
