#pragma once

#include "framework/core/SxPoint.h"
#include "framework/core/SxRect.h"
#include "framework/core/toolkit.h"

class DocumentHost;
class SxComponent;
class SxToolCallback;

/** A canvas tool, which is its own toolbar button. While it is active the document view sends it mouse events and paint
    calls and the main component sends it keys. It must not be the active tool when it is deleted. */
class SxTool : public ImageButton, public Button::Listener, public MultiTimer
{
public:
    /** Null images are allowed. */
    SxTool (const String& name, const Image& normal, const Image& over, const Image& down);
    ~SxTool() override;

    /** The view's zoom or offset changed. */
    virtual void refreshToolState() {}

    /** Shows the present values in the tool's option controls. */
    virtual void refreshUI();

    virtual void setActive (bool on);

    virtual void paintUnderlay (Graphics&) {}
    virtual void paintOverlay (Graphics&, const SxRect& pictureRect) {}

    /** True when the tool has used the key. */
    virtual bool canvasKeyPressed (const KeyPress&) { return false; }
    virtual bool canvasKeyStateChanged (bool isKeyDown) { return false; }

    virtual void pressAt (int x, int y) {}
    virtual void dragTo (int x, int y) {}
    virtual void releaseAt (int x, int y) {}

    // Positions of these events are those of the view.
    virtual void canvasMouseUp (const MouseEvent&);
    virtual void canvasMouseMove (const MouseEvent&) {}
    virtual void canvasMouseDown (const MouseEvent&);
    virtual void canvasMouseDrag (const MouseEvent&);
    virtual void canvasMouseEnter (const MouseEvent&) {}
    virtual void canvasMouseExit (const MouseEvent&) {}

    bool isActive() const { return active; }
    void repaintCanvas();

    void buttonClicked (Button*) override;
    void timerCallback (int) override {}

    bool active = false;

    /** Set by the view before each call that it passes on. */
    DocumentHost* documentView = nullptr;

    /** The option controls, which the tool strip shows beside the buttons. The tool owns them. */
    std::unique_ptr<SxComponent> toolUIComponent;

    /** The tool strip. */
    SxToolCallback* firstToolCallback = nullptr;

    SxToolCallback* toolCallback = nullptr;

    /** View position between two fingers; (0, 0) without a gesture. */
    SxPoint gestureMidpoint;

private:
    void showImages();

    Image normalImage, overImage, downImage;
    float gestureDistance = 0.0f;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxTool)
};
