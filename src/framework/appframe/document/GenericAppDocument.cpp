#include "framework/appframe/document/GenericAppDocument.h"

#include "framework/appframe/GenericAppComponent.h"
#include "framework/appframe/document/GenericAppDocumentPaintCallback.h"
#include "framework/core/CheckedImage.h"
#include "framework/core/RectangleFitting.h"
#include "framework/core/Resources.h"
#include "framework/core/SxTransform.h"
#include "framework/image/Compositing.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerManager.h"
#include "framework/tools/SxPanTool.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/animation/EaseValue.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/host/GenericAppDocumentMouseInterceptCallback.h"
#include "framework/widgets/host/LaunchKind.h"
#include "framework/widgets/host/WaitForPreview.h"

namespace
{
constexpr float keptInView = 45;
constexpr int animationTimer = 100, animationStepMs = 30, animationMs = 400;
constexpr float steps[] = { 0.125f, 0.25f, 0.5f, 0.75f, 1, 2, 4, 8, 16 };

Component::SafePointer<GenericAppDocument> mainView;

float stepAbove (float zoom)
{
    for (auto step : steps)
        if (zoom < step)
            return jmin (step, 8.0f);

    return 8;
}

float stepBelow (float zoom)
{
    for (auto step = std::rbegin (steps); step != std::rend (steps); ++step)
        if (zoom > *step)
            return *step;

    return steps[0];
}

/** Panning changes no layer, and goes on while a preview is drawn. */
SxTool* readyForGesture (SxTool* tool)
{
    if (dynamic_cast<SxPanTool*> (tool) == nullptr)
        waitForPreview();

    return tool;
}

bool hasSizeOf (const Image& cache, const SxImageRgbaBytes& picture)
{
    return cache.isValid() && cache.getWidth() == picture.width && cache.getHeight() == picture.height;
}

/** Brings a cache up to date with its picture: only the area when there is one, all when the size has changed. */
void updateCache (Image& cache, const SxImageRgbaBytes& picture, const SxRect* area = nullptr)
{
    if (! hasSizeOf (cache, picture))
    {
        // Made here and not by the picture, so that it is one of the kind that the screen takes without conversion.
        cache = createCheckedImage (Image::ARGB, jmax (1, picture.width), jmax (1, picture.height), false);
        area = nullptr;
    }

    SxRect rect (0, 0, (float) picture.width - 1, (float) picture.height - 1);

    if (area != nullptr)
    {
        auto changed = *area;

        if (changed.right < 0 || changed.bottom < 0 || changed.left > rect.right || changed.top > rect.bottom)
            return;

        changed.clipTo (rect);
        rect = { std::floor (changed.left), std::floor (changed.top), std::ceil (changed.right),
                 std::ceil (changed.bottom) };
    }

    picture.writeToJuceImage (cache, rect, true);
}
}

GenericAppDocument::GenericAppDocument (bool isMainView)
    : Component ("GenericAppDocument")
{
    setOpaque (false);

    if (isMainView)
    {
        mainView = this;
        showDropHint();
    }
}

GenericAppDocument::~GenericAppDocument() = default;

GenericAppDocument* GenericAppDocument::getMainView() { return mainView; }

void GenericAppDocument::showDropHint()
{
    auto* host = AppHost::getInstance();

    if (documentImage != nullptr || dropHint != nullptr
        || (host != nullptr && ! host->isLaunchKind (LaunchKind::plain)))
        return;

    auto hint = std::make_unique<ImageComponent> ("dropHint");
    hint->setImage (getInterfaceImage ("drag-image-here"), RectanglePlacement::stretchToFit);
    hint->setInterceptsMouseClicks (false, false);
    addAndMakeVisible (*hint, 0);
    setRelativeBounds (*hint, "(parent.width / 2) - (width / 2), (parent.height / 2) - (height / 2), left + 273, "
                              "top + 273");
    dropHint = std::move (hint);
}

//

void GenericAppDocument::setDocumentImage (SxImageRgbaBytes* picture)
{
    const MessageManagerLock lock;

    setDisplayImage (nullptr);
    dropHint = nullptr;
    documentImage = picture;
    scaledPicture.invalidate();

    if (picture == nullptr)
        documentImageCache = {};
    else
        updateCache (documentImageCache, *picture);

    repaint();
}

void GenericAppDocument::setDisplayImage (SxImageRgbaBytes* picture)
{
    const MessageManagerLock lock;

    if (picture == nullptr && displayImage == nullptr)
        return;

    displayImage = SxRef<SxImageRgbaBytes>::share (picture);
    scaledPicture.invalidate();

    if (picture == nullptr)
        displayImageCache = {};
    else
        updateCache (displayImageCache, *picture);

    repaint();
}

void GenericAppDocument::setOverlayImage (SxImageRgbaBytes* picture, const SxRect* area)
{
    const MessageManagerLock lock;
    const bool isSame = picture == overlayImage.get();
    overlayImage = SxRef<SxImageRgbaBytes>::share (picture);

    if (picture == nullptr)
        overlayImageCache = {};
    else
        updateCache (overlayImageCache, *picture, isSame ? area : nullptr);

    repaint();
}

void GenericAppDocument::setMaskImage (SxImageAlphaByte* mask, const SxRect* area)
{
    const MessageManagerLock lock;

    if (mask == nullptr)
    {
        maskImage = nullptr;
        maskColourImage = nullptr;
        maskImageCache = {};
        repaint();
        return;
    }

    if (mask != maskImage.get())
        area = nullptr;

    maskImage = SxRef<SxImageAlphaByte>::share (mask);

    if (maskColourImage == nullptr || maskColourImage->width != mask->width || maskColourImage->height != mask->height)
    {
        maskColourImage = makeRef<SxImageRgbaBytes> (mask->width, mask->height);
        area = nullptr;
    }

    SxRect rect (0, 0, (float) mask->width - 1, (float) mask->height - 1);

    if (area != nullptr)
    {
        auto changed = *area;
        changed.clipTo (rect);
        rect = changed;
    }

    constexpr SxRgbaPixel maskRed { 0x59, 255, 0, 0 };
    maskColourImage->clearRect (rect);
    fillColourThroughMask (*maskColourImage, maskRed, *mask, &rect);
    updateCache (maskImageCache, *maskColourImage, &rect);
    repaint();
}

void GenericAppDocument::refreshArea (const SxRect& imageArea)
{
    if (documentImage == nullptr)
        return;

    const MessageManagerLock lock;
    setDisplayImage (nullptr);
    updateCache (documentImageCache, *documentImage, &imageArea);

    const auto left = (int) std::floor (zoom * imageArea.left + offsetX);
    const auto top = (int) std::floor (zoom * imageArea.top + offsetY);
    const auto right = (int) std::ceil (zoom * (imageArea.right + 1) + offsetX);
    const auto bottom = (int) std::ceil (zoom * (imageArea.bottom + 1) + offsetY);

    // Scaling blends every pixel into its neighbours.
    const auto changed = juce::Rectangle<int>::leftTopRightBottom (left, top, right, bottom).expanded ((int) zoom + 2);
    scaledPicture.invalidate (changed);
    repaint (changed);

    if (auto* peer = getPeer())
        peer->performAnyPendingRepaintsNow();
}

//

SxRect GenericAppDocument::getImageBounds() const
{
    if (documentImage == nullptr)
        return {};

    return { 0, 0, (float) documentImage->width - 1, (float) documentImage->height - 1 };
}

SxPoint GenericAppDocument::getImageSize() const
{
    if (documentImage == nullptr)
        return { 0, 0 };

    return { (float) documentImage->width, (float) documentImage->height };
}

float GenericAppDocument::getImageSizeFactor() const
{
    return documentImage == nullptr ? 0 : (float) jmax (documentImage->width, documentImage->height) / 1024.0f;
}

SxRect GenericAppDocument::getImageViewRect() const
{
    if (documentImage == nullptr)
        return {};

    auto rect = getImageBounds();
    aspectFitRectangle (rect, { 0, 0, (float) (int) ((float) documentImage->width * zoom) - 1,
                                (float) (int) ((float) documentImage->height * zoom) - 1 });
    return { rect.left + offsetX, rect.top + offsetY, rect.right + offsetX, rect.bottom + offsetY };
}

juce::Rectangle<int> GenericAppDocument::getPictureRectangle() const
{
    const auto width = documentImageCache.getWidth(), height = documentImageCache.getHeight();
    SxRect rect (0, 0, (float) width - 1, (float) height - 1);
    aspectFitRectangle (rect,
                        { 0, 0, (float) (int) ((float) width * zoom) - 1, (float) (int) ((float) height * zoom) - 1 });

    return { (int) rect.left + (int) offsetX, (int) rect.top + (int) offsetY, (int) (rect.right - rect.left) + 1,
             (int) (rect.bottom - rect.top) + 1 };
}

SxPoint GenericAppDocument::imageToView (const SxPoint& point) const
{
    auto result = point;
    result.x = point.x * zoom + offsetX;
    result.y = point.y * zoom + offsetY;
    return result;
}

SxPoint GenericAppDocument::viewToImage (const SxPoint& point) const
{
    auto result = point;
    result.x = (point.x - offsetX) / zoom;
    result.y = (point.y - offsetY) / zoom;
    return result;
}

SxRect GenericAppDocument::imageRectToView (const SxRect& r) const
{
    return { r.left * zoom + offsetX, r.top * zoom + offsetY, r.right * zoom + offsetX, r.bottom * zoom + offsetY };
}

SxRect GenericAppDocument::viewRectToImage (const SxRect& r) const
{
    return { (r.left - offsetX) / zoom, (r.top - offsetY) / zoom, (r.right - offsetX) / zoom,
             (r.bottom - offsetY) / zoom };
}

AffineTransform GenericAppDocument::placementToViewTransform (const SxTransform& item, const SxPoint& pictureSize) const
{
    const auto halfWidth = item.scale.x * zoom / 2, halfHeight = item.scale.y * zoom / 2;

    return AffineTransform::scale (item.scale.x / pictureSize.x * zoom, item.scale.y / pictureSize.y * zoom)
        .translated (-halfWidth, -halfHeight)
        .rotated ((float) -item.orientation)
        .translated (halfWidth, halfHeight)
        .translated (offsetX, offsetY)
        .translated (item.center.x * zoom - halfWidth, item.center.y * zoom - halfHeight);
}

SxRgbaPixel GenericAppDocument::pickColourAt (const SxPoint& viewPoint) const
{
    const auto point = viewToImage (viewPoint);

    if (documentImage == nullptr || point.x < 0 || point.y < 0)
        return {};

    waitForPreview();
    return documentImage->getPixel ((int) point.x, (int) point.y);
}

//

SxTool* GenericAppDocument::toolForEvents()
{
    if (activeTool == nullptr || ! activeTool->isActive() || documentImage == nullptr)
        return nullptr;

    activeTool->documentView = this;
    return activeTool;
}

void GenericAppDocument::mouseDown (const MouseEvent& e)
{
    if (mouseIntercept != nullptr)
        return mouseIntercept->documentMouseDown (e);

    activeMouseEvents.push_back (e);

    if (auto* tool = readyForGesture (toolForEvents()))
        tool->canvasMouseDown (e);
}

void GenericAppDocument::mouseDrag (const MouseEvent& e)
{
    if (mouseIntercept != nullptr)
        return mouseIntercept->documentMouseDrag (e);

    std::vector<MouseEvent> events; // built anew, because events cannot be assigned

    for (auto& event : activeMouseEvents)
        events.push_back (event.source == e.source ? e : event);

    activeMouseEvents.swap (events);

    if (auto* tool = readyForGesture (toolForEvents()))
        tool->canvasMouseDrag (e);
}

void GenericAppDocument::mouseUp (const MouseEvent& e)
{
    if (mouseIntercept != nullptr)
        return mouseIntercept->documentMouseUp (e);

    std::vector<MouseEvent> stillPressed;

    if (activeMouseEvents.size() > 1)
        for (auto& event : activeMouseEvents)
            if (event.source != e.source)
                stillPressed.push_back (event);

    activeMouseEvents.swap (stillPressed);

    if (auto* tool = readyForGesture (toolForEvents()))
        tool->canvasMouseUp (e);
}

void GenericAppDocument::mouseMove (const MouseEvent& e)
{
    if (mouseIntercept != nullptr)
        mouseIntercept->documentMouseMove (e);
    else if (auto* tool = toolForEvents())
        tool->canvasMouseMove (e);
}

void GenericAppDocument::mouseEnter (const MouseEvent& e)
{
    if (mouseIntercept != nullptr)
        mouseIntercept->documentMouseEnter (e);
    else if (auto* tool = toolForEvents())
        tool->canvasMouseEnter (e);
}

void GenericAppDocument::mouseExit (const MouseEvent& e)
{
    if (mouseIntercept != nullptr)
        mouseIntercept->documentMouseExit (e);
    else if (auto* tool = toolForEvents())
        tool->canvasMouseExit (e);
}

void GenericAppDocument::buttonClicked (Button* button)
{
    if (button->getName() == "zoomOutButton")
        zoomOut();
    else if (button->getName() == "zoomInButton")
        zoomIn();
}

//

void GenericAppDocument::paint (Graphics& g)
{
    if (documentImage == nullptr)
        return;

    auto* tool = fullResolutionRendering ? nullptr : toolForEvents();

    if (tool != nullptr)
        tool->paintUnderlay (g);

    const auto picture = getPictureRectangle();
    paintShadow (g, picture);
    paintBackdrop (g, picture);

    // A picture at its own size is copied pixel by pixel.
    g.setImageResamplingQuality (zoom == 1.0f ? Graphics::lowResamplingQuality : Graphics::mediumResamplingQuality);
    g.setOpacity (1.0f);

    if (const auto& shown = displayImage != nullptr ? displayImageCache : documentImageCache; zoom == 1.0f)
        g.drawImage (shown, picture.toFloat(), RectanglePlacement::stretchToFit);
    else
        scaledPicture.paint (g, shown, picture, getLocalBounds());

    for (auto* cache : { &overlayImageCache, &maskImageCache })
        if (cache->isValid())
            g.drawImage (*cache, picture.toFloat(), RectanglePlacement::stretchToFit);

    if (auto* main = GenericAppComponent::getInstance();
        main != nullptr && main->documentView == this && ! fullResolutionRendering)
        if (const auto selected = main->layerManager->getSelectedLayers(); selected.size() == 1)
            selected[0]->paintOnCanvas (g, *this, picture, getLocalBounds());

    if (tool != nullptr)
        tool->paintOverlay (g, { (float) picture.getX(), (float) picture.getY(), (float) picture.getRight() - 1,
                                 (float) picture.getBottom() - 1 });

    if (paintCallback != nullptr)
        paintCallback->paintOverDocument (*this, g);
}

void GenericAppDocument::paintShadow (Graphics& g, juce::Rectangle<int> picture)
{
    struct Shadow
    {
        Image upLeft = getInterfaceImage ("doc_shadow-up-L"), upRight = getInterfaceImage ("doc_shadow-up-R"),
              lowLeft = getInterfaceImage ("doc_shadow-low-L"), lowRight = getInterfaceImage ("doc_shadow-low-R"),
              top = getInterfaceImage ("doc_shadow-cntr-T"), bottom = getInterfaceImage ("doc_shadow-cntr-B"),
              left = getInterfaceImage ("doc_shadow-cntr-L"), right = getInterfaceImage ("doc_shadow-cntr-R");
    };

    static const Shadow shadow;
    const auto l = picture.getX() + 5, t = picture.getY() + 5;
    const auto r = picture.getRight() - 4, b = picture.getBottom() - 4;

    const auto draw = [&] (const Image& image, int x, int y, int width, int height)
    {
        if (image.isValid() && width > 0 && height > 0)
            g.drawImage (image, x, y, width, height, 0, 0, image.getWidth(), image.getHeight());
    };

    // The pictures are twice as large as they are shown.
    const auto w = [] (const Image& image) { return image.getWidth() / 2; };
    const auto h = [] (const Image& image) { return image.getHeight() / 2; };

    g.setOpacity (0.7f);
    draw (shadow.upLeft, l - w (shadow.upLeft), t - h (shadow.upLeft), w (shadow.upLeft), h (shadow.upLeft));
    draw (shadow.upRight, r, t - h (shadow.upRight), w (shadow.upRight), h (shadow.upRight));
    draw (shadow.lowLeft, l - w (shadow.lowLeft), b, w (shadow.lowLeft), h (shadow.lowLeft));
    draw (shadow.lowRight, r, b, w (shadow.lowRight), h (shadow.lowRight));
    draw (shadow.top, l, t - h (shadow.top), r - l, h (shadow.top));
    draw (shadow.bottom, l, b, r - l, h (shadow.bottom));
    draw (shadow.left, l - w (shadow.left), t, w (shadow.left), b - t);
    draw (shadow.right, r, t, w (shadow.right), b - t);
    g.setOpacity (1.0f);
}

void GenericAppDocument::paintBackdrop (Graphics& g, juce::Rectangle<int> picture)
{
    auto* app = GenericAppComponent::getInstance();

    if (app != nullptr && app->isLaunchKind (LaunchKind::anyBackdropHost) && ! app->paintsDocumentBackground())
        return;

    // Painted on every mouse move of a drag: one tiled fill takes far less time than a great many fields.
    static const Image tile = []
    {
        Image fields (Image::RGB, 16, 16, false, SoftwareImageType());
        Graphics tileGraphics (fields);
        tileGraphics.fillAll (Colour (120, 120, 120));
        tileGraphics.fillCheckerBoard ({ 0, 0, 16, 16 }, 8, 8, Colour::greyLevel (0.9f).withAlpha (0.4f),
                                       Colour::greyLevel (0.5f).withAlpha (0.4f));
        return fields;
    }();

    g.setImageResamplingQuality (Graphics::lowResamplingQuality); // sharp fields on a scaled screen, too
    g.setTiledImageFill (tile, picture.getX(), picture.getY(), 1.0f);
    g.fillRect (picture);

    if (auto* settings = app != nullptr ? app->getUserSettings() : nullptr)
    {
        const auto part = [&] (const char* key, int fallback)
        { return (uint8) jlimit (0, 255, settings->getIntValue (key, fallback)); };

        const Colour colour (part ("backgroundColor.red", 255), part ("backgroundColor.green", 255),
                             part ("backgroundColor.blue", 255), part ("backgroundColor.alpha", 0));

        if (! colour.isTransparent())
        {
            g.setColour (colour);
            g.fillRect (picture);
        }
    }
}

//

void GenericAppDocument::viewChanged()
{
    repaint();

    if (activeTool != nullptr)
        activeTool->refreshToolState();
}

Point<float> GenericAppDocument::offsetForZoom (float newZoom) const
{
    const auto centre = getLocalBounds().toFloat().getCentre();
    return (Point<float> (offsetX, offsetY) - centre) / zoom * newZoom + centre;
}

void GenericAppDocument::moveTo (float newZoom, Point<float> newOffset)
{
    stopTimer (animationTimer);
    isFitted = false;
    zoom = newZoom;
    offsetX = newOffset.x;
    offsetY = newOffset.y;
}

void GenericAppDocument::zoomOut()
{
    const auto target = stepBelow (zoom);
    moveTo (target, offsetForZoom (target));
    viewChanged();
}

void GenericAppDocument::zoomIn()
{
    const auto target = jmax (zoom, stepAbove (zoom));
    moveTo (target, offsetForZoom (target));
    viewChanged();
}

void GenericAppDocument::setZoom (float newZoom, bool animated)
{
    const auto target = stepAbove (newZoom);

    if (animated)
    {
        const auto size = getImageSize();
        animateTo (target, { ((float) getWidth() - size.x * target) / 2, ((float) getHeight() - size.y * target) / 2 });
        return;
    }

    moveTo (target, offsetForZoom (target));
    keepPictureInView();
    viewChanged();
}

void GenericAppDocument::zoomTo (float newZoom, const SxPoint& viewPoint, bool animated)
{
    if (! animated)
        return setZoom (newZoom, false);

    const auto centre = getLocalBounds().toFloat().getCentre();
    animateTo (newZoom,
               offsetForZoom (newZoom) + (centre - Point<float> (viewPoint.x, viewPoint.y)) * (newZoom / zoom / 2));
}

void GenericAppDocument::zoomToFit (bool animated)
{
    const auto size = getImageSize();
    const auto freeWidth = (float) getWidth() - insetLeft, freeHeight = (float) getHeight() - insetTop;
    isFitted = size.x > 0 && size.y > 0;

    if (! isFitted || freeWidth <= 0 || freeHeight <= 0)
        return;

    const auto fit = jmin (freeWidth * 0.95f / size.x, freeHeight * 0.95f / size.y);
    const Point<float> offset ((freeWidth - size.x * fit) / 2 + insetLeft, (freeHeight - size.y * fit) / 2 + insetTop);

    if (animated)
        animateTo (fit, offset);
    else
        moveTo (fit, offset);

    isFitted = true;
    viewChanged();
}

void GenericAppDocument::zoomActualSize()
{
    const auto size = getImageSize();
    moveTo (1.0f, { ((float) getWidth() - insetLeft - size.x) / 2 + insetLeft,
                    ((float) getHeight() - insetTop - size.y) / 2 + insetTop });
    viewChanged();
}

void GenericAppDocument::setZoomAndOffset (float newZoom, Point<float> newOffset)
{
    moveTo (newZoom, newOffset);
    viewChanged();
}

void GenericAppDocument::keepPictureInView()
{
    const auto size = getImageSize();
    offsetX = jmax (keptInView - size.x * zoom, jmin ((float) getWidth() - keptInView, offsetX));
    offsetY = jmax (keptInView - size.y * zoom, jmin ((float) getHeight() - keptInView, offsetY));
}

void GenericAppDocument::panBy (const SxPoint& delta)
{
    stopTimer (animationTimer);
    isFitted = false;
    offsetX += delta.x;
    offsetY += delta.y;
    keepPictureInView();
    viewChanged();
}

void GenericAppDocument::animateTo (float newZoom, Point<float> newOffset)
{
    isFitted = false;
    animation = { zoom, offsetX, offsetY, newZoom - zoom, newOffset.x - offsetX, newOffset.y - offsetY, 0, 0 };
    startTimer (animationTimer, animationStepMs);
}

void GenericAppDocument::timerCallback (int timerID)
{
    stopTimer (timerID);

    if (timerID != animationTimer)
        return;

    const auto now = Time::getMillisecondCounter();

    if (animation.start == 0)
        animation.start = now;

    // Adds up the times of all ticks: slow at first, and over after about six of them.
    animation.elapsed += now - animation.start;
    const auto elapsed = jmin ((int) animation.elapsed, animationMs);
    const auto at = [&] (float start, float change)
    { return elapsed >= animationMs ? start + change : easeSineOut ((float) elapsed, start, change, animationMs); };

    zoom = at (animation.zoom, animation.zoomChange);
    offsetX = std::trunc (at (animation.offsetX, animation.offsetXChange));
    offsetY = std::trunc (at (animation.offsetY, animation.offsetYChange));
    viewChanged();

    if (elapsed < animationMs)
        startTimer (animationTimer, animationStepMs);
}

void GenericAppDocument::resized()
{
    const Point<int> size (getWidth(), getHeight());

    if (! previousSize.isOrigin())
    {
        offsetX += (float) (size.x - previousSize.x) / 2;
        offsetY += (float) (size.y - previousSize.y) / 2;
    }

    previousSize = size;

    if (isFitted)
        zoomToFit (false);
}
