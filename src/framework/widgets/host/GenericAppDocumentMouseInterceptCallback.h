#pragma once

namespace juce
{
class MouseEvent;
}

/** Gets every mouse event of the document view in place of the active tool, for as long as the view holds it.
    The names differ from the toolkit's, so that a component can be one. */
class GenericAppDocumentMouseInterceptCallback
{
public:
    virtual ~GenericAppDocumentMouseInterceptCallback() = default;
    virtual void documentMouseUp (const juce::MouseEvent&) {}
    virtual void documentMouseMove (const juce::MouseEvent&) {}
    virtual void documentMouseDown (const juce::MouseEvent&) {}
    virtual void documentMouseDrag (const juce::MouseEvent&) {}
    virtual void documentMouseEnter (const juce::MouseEvent&) {}
    virtual void documentMouseExit (const juce::MouseEvent&) {}
};
