#pragma once

#include "framework/core/SxPoint.h"
#include "framework/core/SxRect.h"
#include "framework/core/SxTransform.h"
#include "framework/widgets/host/DocumentHost.h"

/** A document view without a window: it maps between picture and view, and the mouse and repaints can be seen. */
class TestView : public DocumentHost
{
public:
    explicit TestView (float zoomToUse = 1.0f, Point<float> offsetToUse = {}, SxPoint pictureSize = { 2000, 1000 })
        : zoom (zoomToUse)
        , offset (offsetToUse)
        , size (pictureSize)
    {
        component.setSize (800, 600);
    }

    Component& getViewComponent() override { return component; }
    float getZoom() const override { return zoom; }
    Point<float> getOffset() const override { return offset; }

    SxPoint imageToView (const SxPoint& p) const override { return { p.x * zoom + offset.x, p.y * zoom + offset.y }; }
    SxPoint viewToImage (const SxPoint& p) const override
    {
        return { (p.x - offset.x) / zoom, (p.y - offset.y) / zoom };
    }

    SxRect imageRectToView (const SxRect& r) const override
    {
        const SxPoint a = imageToView ({ r.left, r.top }), b = imageToView ({ r.right, r.bottom });
        return { a.x, a.y, b.x, b.y };
    }

    AffineTransform placementToViewTransform (const SxTransform&, const SxPoint&) const override { return {}; }
    SxPoint getImageSize() const override { return size; }
    float getImageSizeFactor() const override { return std::max (size.x, size.y) / 1024.0f; }
    SxRgbaPixel pickColourAt (const SxPoint&) const override { return {}; }

    void panBy (const SxPoint& delta) override { offset += { delta.x, delta.y }; }

    void setZoomAndOffset (float newZoom, Point<float> newOffset) override
    {
        zoom = newZoom;
        offset = newOffset;
    }

    std::vector<MouseEvent> getActiveMouseEvents() const override
    {
        std::vector<MouseEvent> events;

        for (const auto& position : pressed)
            events.push_back (event (position));

        return events;
    }

    void setMouseIntercept (GenericAppDocumentMouseInterceptCallback*) override {}
    GenericAppDocumentMouseInterceptCallback* getMouseIntercept() const override { return nullptr; }

    /** A mouse event at that place of the view. */
    MouseEvent event (Point<float> position, ModifierKeys modifiers = ModifierKeys::leftButtonModifier,
                      bool hasMoved = true) const
    {
        const Time now = Time::getCurrentTime();
        return { Desktop::getInstance().getMainMouseSource(),
                 position,
                 modifiers,
                 MouseInputSource::defaultPressure,
                 0.0f,
                 0.0f,
                 0.0f,
                 0.0f,
                 &component,
                 &component,
                 now,
                 position,
                 now,
                 1,
                 hasMoved };
    }

    /** Where a point of the picture is seen. */
    Point<float> at (float x, float y) const { return Point<float> (x, y) * zoom + offset; }

    mutable Component component;
    float zoom;
    Point<float> offset;
    SxPoint size;
    std::vector<Point<float>> pressed; // one for each finger or mouse
};
