#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "support/ToolMouse.h"

#include <gtest/gtest.h>

/** A tool that is switched on over a view that is zoomed to 2 and moved, under a main component that keeps what it is
    asked to render. Places given to the mouse are those of the view. */
template <class Tool>
class ToolBench : public testing::Test, public AppHost, public ToolMouse<Tool>
{
protected:
    /** The arguments follow the tool's name and pictures. */
    template <class... Arguments>
    explicit ToolBench (Arguments... arguments)
        : ToolMouse<Tool> (view, tool)
        , tool ("tool", {}, {}, {}, arguments...)
    {
        setInstance (this);
        tool.documentView = &view;
        tool.setActive (true);
    }

    Component* getMainComponent() override { return &view.component; }
    void renderArea (const SxRect& area, bool) override { rendered.push_back (area); }

    Point<float> at (float x, float y) const { return view.at (x, y); }

    Image paintOverlay()
    {
        Image image (Image::ARGB, view.component.getWidth(), view.component.getHeight(), true);
        Graphics g (image);
        tool.paintOverlay (g, {});
        return image;
    }

    bool isDrawnAt (Point<float> place)
    {
        return paintOverlay().getPixelAt ((int) place.x, (int) place.y).getAlpha() > 0;
    }

    /** A second finger comes down beside the pressed one, both move, and both are lifted. */
    void pinch()
    {
        const auto second = view.pressed[0].translated (90, 0);
        view.pressed.push_back (second);
        tool.canvasMouseDown (view.event (second));
        tool.canvasMouseDrag (view.event (second.translated (60, 60)));
        view.pressed.pop_back();
        tool.canvasMouseUp (view.event (second));
        this->drag (second);
        this->release (second);
    }

    TestView view { 2.0f, { 30, 50 }, { 300, 200 } };
    Tool tool;
    std::vector<SxRect> rendered;
};

inline testing::AssertionResult isNear (const SxPoint& point, float x, float y, float tolerance = 0.02f)
{
    if (std::abs (point.x - x) <= tolerance && std::abs (point.y - y) <= tolerance)
        return testing::AssertionSuccess();

    return testing::AssertionFailure() << "it is at " << point.x << ", " << point.y;
}

inline int byteAt (const SxImageAlphaByte& mask, int x, int y) { return mask.getRowPointer (y)[x]; }
