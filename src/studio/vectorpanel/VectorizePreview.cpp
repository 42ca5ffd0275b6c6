#include "studio/vectorpanel/VectorizePreview.h"

#include "engine/vectorize/PictureResampling.h"

namespace
{
constexpr float margin = 12;

AffineTransform fractionsToPixels (Rectangle<float> part, int width, int height)
{
    return AffineTransform::translation (-part.getPosition())
        .scaled ((float) width / part.getWidth(), (float) height / part.getHeight());
}

/** A large picture is first shrunk by a whole number, as bilinear sampling would leave out most of its pixels. */
class PictureScaler
{
public:
    explicit PictureScaler (const Image& source)
        : picture (source)
    {
    }

    Image draw (Rectangle<float> part, int width, int height)
    {
        const auto pixelsToOne = (float) picture.getWidth() * part.getWidth() / (float) width;
        const auto newFactor = jmax (1, (int) pixelsToOne);

        if (std::exchange (factor, newFactor) != newFactor)
            reduced = newFactor == 1 ? Image()
                                     : resamplePicture (picture, wholePicture,
                                                        jmax (1, roundToInt (picture.getWidth() / newFactor)),
                                                        jmax (1, roundToInt (picture.getHeight() / newFactor)));

        const auto& source = reduced.isValid() ? reduced : picture;
        Image drawing (Image::ARGB, width, height, true);
        Graphics g (drawing);
        g.setImageResamplingQuality (Graphics::highResamplingQuality);
        g.drawImageTransformed (
            source, AffineTransform::scale (1.0f / (float) source.getWidth(), 1.0f / (float) source.getHeight())
                        .followedBy (fractionsToPixels (part, width, height)));
        return drawing;
    }

private:
    const Image picture;
    Image reduced;
    int factor = 1;
};

/** Fills what is still free of each pixel. Pieces that meet on an edge so cover its pixels together; painted over one
    another they would let the ground shine through. */
void fillBelow (Image& drawing, const Image& cover, Colour colour)
{
    const Image::BitmapData from (cover, Image::BitmapData::readOnly), to (drawing, Image::BitmapData::readWrite);

    for (int y = 0; y < to.height; ++y)
    {
        const auto* covered = from.getLinePointer (y);
        auto* pixel = reinterpret_cast<PixelARGB*> (to.getLinePointer (y));

        for (int x = 0; x < to.width; ++x, ++pixel)
        {
            const auto share = jmin ((int) covered[x], 255 - pixel->getAlpha());

            if (share == 0)
                continue;

            auto added = colour.getPixelARGB();
            added.multiplyAlpha (share);
            pixel->setARGB ((uint8) (pixel->getAlpha() + added.getAlpha()), (uint8) (pixel->getRed() + added.getRed()),
                            (uint8) (pixel->getGreen() + added.getGreen()),
                            (uint8) (pixel->getBlue() + added.getBlue()));
        }
    }
}

Image drawPieces (const KelvaneTraceResult& trace, Rectangle<float> crop, Rectangle<float> part, int width, int height)
{
    const auto toPixels =
        AffineTransform::scale (crop.getWidth() / (float) trace.width, crop.getHeight() / (float) trace.height)
            .translated (crop.getPosition())
            .followedBy (fractionsToPixels (part, width, height));
    Image drawing (Image::ARGB, width, height, true), cover (Image::SingleChannel, width, height, false);

    for (auto piece = trace.pieces.rbegin(); piece != trace.pieces.rend(); ++piece)
    {
        cover.clear (cover.getBounds());
        Graphics (cover).fillPath (piece->outline, toPixels);
        fillBelow (drawing, cover, piece->colour);
    }

    return drawing;
}
} // namespace

VectorizePreview::VectorizePreview (SubjectSelection& selectionToUse, Callback& callbackToUse)
    : Component ("tracePreview")
    , selection (selectionToUse)
    , callback (callbackToUse)
    , pictureDrawing ("Kelvane picture preview", [this] { repaint(); })
    , traceDrawing ("Kelvane trace preview", [this] { repaint(); })
{
    setWantsKeyboardFocus (true);
    setOpaque (true);
    setTitle ("Preview");
    setMouseCursor (MouseCursor::CrosshairCursor);

    Graphics g (checkerBoard);
    g.fillCheckerBoard (checkerBoard.getBounds().toFloat(), 12, 12, Colour (0xffeeeeee), Colour (0xffd8d8d8));
}

VectorizePreview::~VectorizePreview() = default;

void VectorizePreview::setPicture (const Image& image)
{
    if (image == picture)
        return;

    picture = image;

    if (picture.isNull())
        pictureDrawing.setContent ({}, false);
    else
        pictureDrawing.setContent (
            [scaler = std::make_shared<PictureScaler> (image)] (Rectangle<float> part, int width, int height)
            { return scaler->draw (part, width, height); },
            false);

    repaint();
}

void VectorizePreview::setTrace (std::shared_ptr<const KelvaneTraceResult> newTrace, Rectangle<float> crop)
{
    trace = std::move (newTrace);

    if (trace == nullptr || ! trace->hasPieces())
        traceDrawing.setContent ({}, false);
    else
        traceDrawing.setContent ([shown = trace, crop] (Rectangle<float> part, int width, int height)
                                 { return drawPieces (*shown, crop, part, width, height); },
                                 true);

    repaint();
}

void VectorizePreview::setViewMode (int mode)
{
    viewMode = mode;
    repaint();
}

void VectorizePreview::setTool (SelectionTool newTool)
{
    tool = newTool;
    repaint();
}

void VectorizePreview::setBrushSize (float diameter)
{
    brushSize = diameter;
    repaint();
}

void VectorizePreview::setWaiting (bool shouldWait)
{
    waiting = shouldWait;
    setMouseCursor (waiting ? MouseCursor::WaitCursor : MouseCursor::CrosshairCursor);
}

void VectorizePreview::resetView()
{
    zoom = 1;
    pan = {};
    repaint();
}

// Where things are

Rectangle<float> VectorizePreview::getImageArea() const
{
    const auto room = getLocalBounds().toFloat().reduced (margin);
    const auto scale = jmin (jmax (0.0f, room.getWidth()) / (float) jmax (1, picture.getWidth()),
                             jmax (0.0f, room.getHeight()) / (float) jmax (1, picture.getHeight()))
                       * (float) zoom;
    const auto area = Rectangle<float> ((float) picture.getWidth() * scale, (float) picture.getHeight() * scale)
                          .withCentre (room.getCentre() + pan)
                          .toNearestIntEdges(); // else the ground shines through along the edges
    return area.withSize (jmax (1, area.getWidth()), jmax (1, area.getHeight())).toFloat();
}

Point<float> VectorizePreview::toImagePoint (Point<float> position) const
{
    const auto area = getImageArea();
    return (position - area.getPosition()) / Point<float> (jmax (1.0f, area.getWidth()), jmax (1.0f, area.getHeight()));
}

AffineTransform VectorizePreview::fractionsToView() const
{
    const auto area = getImageArea();
    return AffineTransform::scale (area.getWidth(), area.getHeight()).translated (area.getPosition());
}

float VectorizePreview::getBrushWidth() const { return brushSize / jmax (1.0f, getImageArea().getWidth()); }

void VectorizePreview::repaintPart (Rectangle<float> part, float reach)
{
    repaint (part.transformedBy (fractionsToView()).expanded (reach + 2).getSmallestIntegerContainer());
}

// The mouse

Rectangle<int> VectorizePreview::getBrushRingArea() const
{
    return mouseInside && tool != SelectionTool::smartSelect ? Rectangle<float> (brushSize, brushSize)
                                                                   .withCentre (mousePosition)
                                                                   .expanded (3)
                                                                   .getSmallestIntegerContainer()
                                                             : Rectangle<int>();
}

void VectorizePreview::moveBrushRing (Point<float> position, bool inside)
{
    repaint (getBrushRingArea());
    mousePosition = position;
    mouseInside = inside;
    repaint (getBrushRingArea());
}

void VectorizePreview::mouseMove (const MouseEvent& e) { moveBrushRing (e.position, true); }
void VectorizePreview::mouseExit (const MouseEvent& e) { moveBrushRing (e.position, false); }

void VectorizePreview::mouseDown (const MouseEvent& e)
{
    moveBrushRing (e.position, true);
    panAtPress = pan;
    pressTool = tool;
    panning = e.mods.isAltDown() || e.mods.isMiddleButtonDown();

    if (panning || waiting || picture.isNull() || ! getImageArea().contains (e.position)
        || (isHintBrush (tool) && ! selection.hasBox()))
        return;

    pressActive = true;
    pressPoint = lastPoint = toImagePoint (e.position);
    stroke = {};
    stroke.smart = isHintBrush (tool);
    stroke.keep = tool == SelectionTool::smartKeep || tool == SelectionTool::restoreBrush;
    stroke.width = getBrushWidth();
    stroke.points.push_back (pressPoint);

    if (tool == SelectionTool::smartSelect)
    {
        selection.setBox ({});
        selection.clearStrokes();
    }

    callback.selectionPressBegan();

    if (isMaskBrush (tool))
    {
        selection.ensureMask (picture);
        paintMask (pressPoint);
    }

    repaint();
}

void VectorizePreview::mouseDrag (const MouseEvent& e)
{
    moveBrushRing (e.position, true);

    if (panning)
    {
        pan = panAtPress + e.getOffsetFromDragStart().toFloat();
        repaint();
        return;
    }

    if (! pressActive)
        return;

    const auto point = toImagePoint (e.position);

    if (pressTool == SelectionTool::smartSelect)
    {
        const Point<float> end { jlimit (0.0f, 1.0f, point.x), jlimit (0.0f, 1.0f, point.y) };
        const auto oldBox = selection.get().box;
        selection.setBox (Rectangle<float> (pressPoint, end).getIntersection (selection.get().crop));
        repaintPart (oldBox.getUnion (selection.get().box));
        return;
    }

    const bool hasMoved = point.getDistanceFrom (lastPoint) * getImageArea().getWidth() >= 1;

    if (hasMoved)
        stroke.points.push_back (point);

    if (isMaskBrush (pressTool))
    {
        paintMask (point);
    }
    else if (hasMoved)
    {
        repaintPart ({ lastPoint, point }, stroke.width * getImageArea().getWidth() * 0.5f);
        lastPoint = point;
    }
}

void VectorizePreview::mouseUp (const MouseEvent& e)
{
    if (std::exchange (panning, false))
    {
        repaint(); // finer than while it moved
        return;
    }

    if (! pressActive)
        return;

    mouseDrag (e);
    const auto& box = selection.get().box;

    if (pressTool == SelectionTool::smartSelect
        && (box.getWidth() * (float) picture.getWidth() < 4 || box.getHeight() * (float) picture.getHeight() < 4))
    {
        cancelPress();
        return;
    }

    pressActive = false;

    if (isHintBrush (pressTool) || (isMaskBrush (pressTool) && selection.hasBox()))
        selection.addStroke (stroke);

    stroke.points.clear();

    if (isMaskBrush (pressTool))
        callback.selectionPainted();
    else
        callback.subjectWanted (pressTool == SelectionTool::smartSelect);
}

void VectorizePreview::cancelPress()
{
    if (! std::exchange (pressActive, false))
        return;

    selection.revert();
    callback.selectionPressCancelled();
    repaint();
}

void VectorizePreview::mouseWheelMove (const MouseEvent& e, const MouseWheelDetails& wheel)
{
    if (pressActive)
        return;

    const auto held = toImagePoint (e.position);
    zoom = jlimit (1.0, 8.0, zoom * std::exp (1.5 * wheel.deltaY));
    pan += e.position - held.transformedBy (fractionsToView());

    if (zoom == 1)
        pan = {};

    repaint();
}

void VectorizePreview::paintMask (Point<float> to)
{
    const auto& mask = selection.get().mask;

    if (mask.isNull())
        return;

    const Point<float> maskSize ((float) mask.getWidth(), (float) mask.getHeight());
    const auto changed =
        selection.paintLine ({ lastPoint * maskSize, to * maskSize }, getBrushWidth() * 0.5f * maskSize.x,
                             pressTool == SelectionTool::restoreBrush);
    lastPoint = to;

    if (! changed.isEmpty())
        repaintPart (changed.toFloat() / maskSize);
}

// Painting

void VectorizePreview::paint (Graphics& g)
{
    g.fillAll (Colour (0xff292929));

    if (picture.isNull())
    {
        g.setColour (Colours::white.withAlpha (0.8f));
        g.setFont (18.0f);
        g.drawFittedText ("Drop an image here\nor choose Load Image", getLocalBounds().reduced (24),
                          Justification::centred, 3, 0.7f);
        return;
    }

    const auto area = getImageArea();

    if (! area.intersects (getLocalBounds().toFloat()))
        return;

    {
        const Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (area.toNearestInt());

        if (viewMode == vectors || picture.hasAlphaChannel())
            paintGround (g);

        if (viewMode != vectors)
            paintPicture (g);

        if (viewMode == compare)
        {
            const auto middle = area.getCentreX();

            {
                const Graphics::ScopedSaveState rightHalf (g);
                g.reduceClipRegion (area.withLeft (middle).getSmallestIntegerContainer());
                paintGround (g);
                paintPieces (g);
            }

            g.setColour (Colour (0xff00baca));
            g.drawLine (middle, area.getY(), middle, area.getBottom());
        }

        if (viewMode == vectors && ! paintPieces (g))
        {
            g.setColour (Colour (0xff333333));
            g.setFont (16.0f);
            g.drawFittedText (trace != nullptr && ! trace->hasPieces()
                                  ? "No areas to trace. Restore an area or adjust the settings."
                                  : "Preparing vector preview...",
                              getLocalBounds().reduced (24), Justification::centred, 2, 0.7f);
        }
    }

    if (mouseInside && tool != SelectionTool::smartSelect)
    {
        const auto ring = Rectangle<float> (brushSize, brushSize).withCentre (mousePosition);
        g.setColour (Colours::black);
        g.drawEllipse (ring, 2.5f);
        g.setColour (Colours::white);
        g.drawEllipse (ring, 1);
    }

    if (! isMaskBrush (tool))
        paintSelectionMarks (g);
}

void VectorizePreview::paintGround (Graphics& g)
{
    const auto start = getImageArea().getPosition().roundToInt();
    g.setTiledImageFill (checkerBoard, start.x, start.y, 1);
    g.fillRect (getLocalBounds());
}

void VectorizePreview::paintPicture (Graphics& g)
{
    pictureDrawing.paint (g, getImageArea(), getLocalBounds());

    if (const auto& veil = selection.getVeil(); veil.isValid())
    {
        g.setImageResamplingQuality (panning ? Graphics::lowResamplingQuality : Graphics::highResamplingQuality);
        g.drawImage (veil, getImageArea());
    }
}

bool VectorizePreview::paintPieces (Graphics& g)
{
    if (trace == nullptr || ! trace->hasPieces())
        return false;

    const Graphics::ScopedSaveState state (g);

    // what the brush removes goes at once, not with the next trace
    if (const auto& mask = selection.get().mask; pressActive && pressTool == SelectionTool::removeBrush)
        g.reduceClipRegion (mask,
                            AffineTransform::scale (1.0f / (float) mask.getWidth(), 1.0f / (float) mask.getHeight())
                                .followedBy (fractionsToView()));

    traceDrawing.paint (g, getImageArea(), getLocalBounds());
    return traceDrawing.isReady();
}

void VectorizePreview::paintSelectionMarks (Graphics& g)
{
    if (selection.hasBox())
    {
        g.setColour (Colour (0xff00c5d5));
        g.drawRect (selection.get().box.transformedBy (fractionsToView()), 1.5f);
    }

    for (const auto& hint : selection.get().strokes)
        paintHintStroke (g, hint);

    if (pressActive)
        paintHintStroke (g, stroke);
}

void VectorizePreview::paintHintStroke (Graphics& g, const KelvaneSmartStroke& hint)
{
    if (hint.points.empty() || ! hint.smart)
        return;

    const auto toView = fractionsToView();
    const auto width = hint.width * getImageArea().getWidth();
    const auto start = hint.points.front().transformedBy (toView);
    Path line;
    line.startNewSubPath (start);

    for (const auto& point : hint.points)
        line.lineTo (point.transformedBy (toView));

    // most repaints are for the brush's ring, somewhere else
    if (! g.clipRegionIntersects (line.getBounds().expanded (width * 0.5f + 2).getSmallestIntegerContainer()))
        return;

    g.setColour (Colour (hint.keep ? 0xff45da8b : 0xffff7167).withAlpha (0.42f));
    g.strokePath (line, { width, PathStrokeType::curved, PathStrokeType::rounded });
    g.fillEllipse (Rectangle<float> (width, width).withCentre (start));
}
