#pragma once

#include "framework/core/SxRgbaPixel.h"

class GenericAppDocumentMouseInterceptCallback;
struct SxPoint;
struct SxRect;
class SxTransform;

/** What controls, layers and tools need of a document view: image pixel (x, y) is shown at view position
    (x * zoom + offsetX, y * zoom + offsetY). */
class DocumentHost
{
public:
    virtual ~DocumentHost() = default;

    /** the view itself, for focus, cursor and repainting */
    virtual Component& getViewComponent() = 0;

    virtual float getZoom() const = 0;
    virtual Point<float> getOffset() const = 0;

    virtual SxPoint imageToView (const SxPoint& imagePoint) const = 0;
    virtual SxPoint viewToImage (const SxPoint& viewPoint) const = 0;
    virtual SxRect imageRectToView (const SxRect& imageArea) const = 0;
    virtual AffineTransform placementToViewTransform (const SxTransform& item, const SxPoint& pictureSize) const = 0;

    virtual SxPoint getImageSize() const = 0;
    /** longer side of the document picture divided by 1024 */
    virtual float getImageSizeFactor() const = 0;
    /** all bytes 0 outside the picture */
    virtual SxRgbaPixel pickColourAt (const SxPoint& viewPoint) const = 0;

    virtual void panBy (const SxPoint& delta) = 0;
    // at once, without keeping the picture in view
    virtual void setZoomAndOffset (float zoom, Point<float> offset) {}

    /** one event for each pressed input source, in the order of pressing */
    virtual std::vector<MouseEvent> getActiveMouseEvents() const = 0;

    /** null gives the events back to the active tool */
    virtual void setMouseIntercept (GenericAppDocumentMouseInterceptCallback*) = 0;
    virtual GenericAppDocumentMouseInterceptCallback* getMouseIntercept() const = 0;
};
