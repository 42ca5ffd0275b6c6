#pragma once

#include "framework/appframe/document/ScaledPicture.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/host/DocumentHost.h"

class GenericAppDocumentPaintCallback;
class SxTool;

/** The canvas: shows the document picture at a zoom and an offset on a grey backdrop, with optional pictures over it,
   and hands mouse events and painting to the active tool.

    Image pixel (x, y) is drawn at view position (x * zoom + offsetX, y * zoom + offsetY). Workers may set pictures:
   those operations take the message-manager lock. Everything else runs on the message thread. */
class GenericAppDocument : public Component, public Button::Listener, public MultiTimer, public DocumentHost
{
public:
    /** The main view registers itself and shows the placeholder for dropped files in a plain start. */
    explicit GenericAppDocument (bool isMainView);
    ~GenericAppDocument() override;

    /** The main view, or null. */
    static GenericAppDocument* getMainView();

    // Pictures. The same picture again means that its pixels have changed; null takes it away. The document picture is
    // borrowed, the others are held.
    virtual void setDisplayImage (SxImageRgbaBytes*); // in place of the document picture
    virtual void setOverlayImage (SxImageRgbaBytes*, const SxRect* area = nullptr);
    virtual void setMaskImage (SxImageAlphaByte*, const SxRect* area = nullptr); // shown as transparent red
    virtual SxRect getImageBounds() const;
    virtual SxRect getImageViewRect() const;
    float getImageSizeFactor() const override;
    SxPoint getImageSize() const override;
    virtual void setDocumentImage (SxImageRgbaBytes*);

    /** Shows changed pixels of the document picture at once. */
    virtual void refreshArea (const SxRect& imageArea);

    // Zooming keeps the view's centre unless it fits the picture.
    virtual void zoomOut();
    virtual void zoomIn();

    /** Goes to the step above the given zoom. */
    virtual void setZoom (float zoom, bool animated);

    virtual Point<float> offsetForZoom (float newZoom) const;
    virtual void zoomTo (float zoom, const SxPoint& viewPoint, bool animated);
    virtual void zoomToFit (bool animated);
    virtual void zoomActualSize();

    /** At least 45 pixels of the picture stay in the view. */
    void panBy (const SxPoint& delta) override;

    /** At once, and without keeping the picture in the view. */
    void setZoomAndOffset (float zoom, Point<float> offset) override;

    SxPoint imageToView (const SxPoint&) const override;
    SxPoint viewToImage (const SxPoint&) const override;
    SxRect imageRectToView (const SxRect&) const override;
    SxRect viewRectToImage (const SxRect&) const;
    AffineTransform placementToViewTransform (const SxTransform& item, const SxPoint& pictureSize) const override;
    SxRgbaPixel pickColourAt (const SxPoint& viewPoint) const override;

    std::vector<MouseEvent> getActiveMouseEvents() const override { return activeMouseEvents; }
    Component& getViewComponent() override { return *this; }
    float getZoom() const override { return zoom; }
    Point<float> getOffset() const override { return { offsetX, offsetY }; }
    void setMouseIntercept (GenericAppDocumentMouseInterceptCallback* c) override { mouseIntercept = c; }
    GenericAppDocumentMouseInterceptCallback* getMouseIntercept() const override { return mouseIntercept; }

    SxImageRgbaBytes* getDocumentImage() const { return documentImage; }

    /** Shows the placeholder again after the document was closed. */
    void showDropHint();
    void hideDropHint() { dropHint = nullptr; }

    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void mouseMove (const MouseEvent&) override;
    void mouseEnter (const MouseEvent&) override;
    void mouseExit (const MouseEvent&) override;
    void paint (Graphics&) override;
    void resized() override;
    void buttonClicked (Button*) override;
    void timerCallback (int timerID) override;

    bool fullResolutionRendering = false; // the tool does not paint meanwhile
    SxTool* activeTool = nullptr;
    float zoom = 1.0f;
    float offsetX = 0, offsetY = 0;
    float insetLeft = 0, insetTop = 0; // strips that fitting leaves free
    GenericAppDocumentPaintCallback* paintCallback = nullptr;

private:
    struct Animation
    {
        float zoom, offsetX, offsetY;
        float zoomChange, offsetXChange, offsetYChange;
        uint32 start, elapsed;
    };

    SxTool* toolForEvents();
    void viewChanged();
    void keepPictureInView();
    void moveTo (float newZoom, Point<float> newOffset);
    void animateTo (float newZoom, Point<float> newOffset);
    void paintShadow (Graphics&, juce::Rectangle<int> picture);
    void paintBackdrop (Graphics&, juce::Rectangle<int> picture);
    juce::Rectangle<int> getPictureRectangle() const;

    SxImageRgbaBytes* documentImage = nullptr;
    Image documentImageCache;
    std::unique_ptr<Component> dropHint;
    SxRef<SxImageRgbaBytes> displayImage, overlayImage, maskColourImage;
    SxRef<SxImageAlphaByte> maskImage;
    Image displayImageCache, overlayImageCache, maskImageCache;
    ScaledPicture scaledPicture; // of the display picture, or else the document's
    Animation animation {};
    std::vector<MouseEvent> activeMouseEvents; // one for each pressed source, in the order of pressing
    GenericAppDocumentMouseInterceptCallback* mouseIntercept = nullptr;
    Point<int> previousSize;
    bool isFitted = false; // stays so when the view's size changes
};
