#pragma once

#include "engine/design/SvgStyle.h"

/** The clips of a drawing. Drawing programs put rectangles as clips round what lies in them anyway; the reader sees
    whether one hides anything. */
class SvgClips
{
public:
    explicit SvgClips (const XmlElement& root) { collect (root); }

    /** What its clip leaves of an element, in the drawing's units: a rectangle, or none of it where the clip has
       another form. Nothing when the element has no clip. */
    std::optional<Rectangle<float>> getVisibleArea (const SvgProperties&, const SvgViewport&,
                                                    const AffineTransform& toDrawing) const;

private:
    void collect (const XmlElement&);
    const XmlElement* find (const String& id) const;

    /** The only shape of a clip, or what is used there; null for all else. */
    const XmlElement* findContent (const XmlElement&) const;

    std::map<String, const XmlElement*> elements; // by ID, the first of each
};
