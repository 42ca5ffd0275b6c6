#include "studio/editor/canvas/Canvas.h"

#include "framework/core/CheckedImage.h"
#include "studio/editor/canvas/ItemPlacementTool.h"
#include "studio/editor/controls/ToolBar.h"

namespace
{
constexpr float sheetMargin = 16, keptMargin = 96;
constexpr double smallestZoom = 0.25, largestZoom = 8;
constexpr double zoomSteps[] = { 0.25, 1.0 / 3, 0.5, 2.0 / 3, 1, 1.5, 2, 3, 4, 6, 8 };
constexpr float documentSide = 2200;

const Colour ground (0xff252525), accent (0xff51c4d4), selectedColour (0xff00d5e5);
constexpr float thinLine = 1.0f, outlineWidth = 1.6f;

Point<float> floorOf (Point<float> p) { return { std::floor (p.x), std::floor (p.y) }; }
} // namespace

KelvaneDesignEditor::Canvas::Canvas (KelvaneDesignEditor& owner)
    : GenericAppDocument (false)
    , editor (owner)
    , itemTool (std::make_unique<ItemPlacementTool> (*this))
{
    setName ("designCanvas");
    setWantsKeyboardFocus (true);
    setOpaque (true);
}

KelvaneDesignEditor::Canvas::~Canvas() = default;

// Geometry

Rectangle<float> KelvaneDesignEditor::Canvas::getSheetArea() const
{
    const auto size = getSheetSize();
    const double fit = jmin ((getHeight() - 2 * sheetMargin) / size.y, (getWidth() - 2 * sheetMargin) / size.x);
    const auto shown = (size * (jmax (fit, 0.001) * viewZoom)).toFloat();
    return Rectangle<float> (shown.x, shown.y).withCentre (getLocalBounds().toFloat().getCentre() + panOffset);
}

Point<float> KelvaneDesignEditor::Canvas::viewToSheet (Point<float> point) const
{
    const auto area = getSheetArea();
    return { (point.x - area.getX()) / area.getWidth(), (point.y - area.getY()) / area.getHeight() };
}

AffineTransform KelvaneDesignEditor::Canvas::sheetToView() const
{
    const auto area = getSheetArea();
    const auto size = getSheetSize().toFloat();
    return AffineTransform::scale (area.getWidth() / size.x, area.getHeight() / size.y)
        .translated (area.getX(), area.getY());
}

void KelvaneDesignEditor::Canvas::zoomAroundPoint (Point<float> viewPoint, double newZoom)
{
    const auto kept = viewToSheet (viewPoint);
    viewZoom = jlimit (smallestZoom, largestZoom, newZoom);
    const auto area = getSheetArea();
    panOffset += viewPoint - area.getPosition() - kept * Point<float> (area.getWidth(), area.getHeight());
    repaint();
}

void KelvaneDesignEditor::Canvas::stepZoom (int direction)
{
    constexpr double tolerance = 1.001;
    double next = viewZoom;

    if (direction > 0)
    {
        const auto* step = std::find_if (std::begin (zoomSteps), std::end (zoomSteps),
                                         [this] (double z) { return z > viewZoom * tolerance; });
        next = step != std::end (zoomSteps) ? *step : viewZoom;
    }
    else
    {
        for (const double step : zoomSteps)
            if (step < viewZoom / tolerance)
                next = step;
    }

    zoomAroundPoint (getLocalBounds().toFloat().getCentre(), next);
}

void KelvaneDesignEditor::Canvas::showWholeSheet()
{
    viewZoom = 1;
    panOffset = {};
    repaint();
}

// The sheet as a document picture

SxPoint KelvaneDesignEditor::Canvas::getImageSize() const
{
    const auto size = getSheetSize().toFloat();
    const float scale = documentSide / jmax (size.x, size.y);
    return { size.x * scale, size.y * scale };
}

SxRect KelvaneDesignEditor::Canvas::getImageBounds() const
{
    const auto size = getImageSize();
    return { 0, 0, size.x, size.y };
}

float KelvaneDesignEditor::Canvas::getImageSizeFactor() const { return documentSide / 1024; }

void KelvaneDesignEditor::Canvas::syncDocumentMapping()
{
    const auto area = getSheetArea();
    zoom = area.getWidth() / getImageSize().x;
    offsetX = area.getX();
    offsetY = area.getY();
}

// Painting

void KelvaneDesignEditor::Canvas::paint (Graphics& g)
{
    const float displayScale = g.getInternalContext().getPhysicalPixelScaleFactor();
    g.fillAll (ground);
    paintSheetPicture (g, displayScale);

    if (! isDragging() || (editor.tool != selectTool && ! editor.isShapeTool()))
        paintItemOutlines (g, displayScale);

    if (editor.isShapeTool() && isDragging())
        paintNewShape (g);

    if (editor.tool == selectTool)
        paintSelection (g);

    paintBridges (g);

    if (marqueeActive)
        paintMarquee (g);

    if (isDragging() && ! lassoPoints.empty())
        paintLasso (g);
}

void KelvaneDesignEditor::Canvas::paintSheetPicture (Graphics& g, float displayScale)
{
    const auto area = getSheetArea();
    const auto origin = area.getPosition() * displayScale;
    const auto wholeOrigin = floorOf (origin);
    const auto seen = area.getIntersection (getLocalBounds().toFloat());

    if (seen.isEmpty())
        return;

    SheetPictureParams view;
    view.displayScale = displayScale;
    view.scale = area.getWidth() / (float) editor.design.widthMM * displayScale;
    view.fraction = origin - wholeOrigin;
    const auto visible = (seen * displayScale - wholeOrigin).getSmallestIntegerContainer();

    if (sheetPicture.isNull() || pictureParts.scale != view.scale || pictureParts.fraction != view.fraction
        || ! pictureParts.area.contains (visible))
    {
        const auto sheet = (area * displayScale - wholeOrigin).getSmallestIntegerContainer();
        view.area = visible.expanded (roundToInt (keptMargin * displayScale)).getIntersection (sheet);
        renewParts (view);
        sheetPicture = captureSheetPictureParams().render (editor.result, editor.design.colour);
    }

    const Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (getClipToSheet());
    const auto place = (pictureParts.area.getPosition().toFloat() + wholeOrigin) / displayScale;
    g.drawImageTransformed (sheetPicture, AffineTransform::scale (1 / displayScale).translated (place));
}

/** Draws anew what differs from the view or has another source now. */
void KelvaneDesignEditor::Canvas::renewParts (const SheetPictureParams& view)
{
    auto& parts = pictureParts;
    const auto& design = editor.design;
    const auto size = getSheetSize().toFloat();
    const auto offset = view.fraction - view.area.getPosition().toFloat();
    const auto isSameView = parts.area == view.area && parts.scale == view.scale && parts.fraction == view.fraction
                            && parts.displayScale == view.displayScale;

    const auto drawOverSheet = [&] (Image& picture, const Image& source)
    {
        Graphics g (picture);
        g.setImageResamplingQuality (Graphics::highResamplingQuality);
        g.drawImageTransformed (
            source, AffineTransform::scale (size.x / (float) source.getWidth(), size.y / (float) source.getHeight())
                        .followedBy (parts.sheetToPicture));
    };

    const bool isNew = ! isSameView || parts.base.isNull() || belowSource != editor.belowImage;

    if (isNew)
    {
        parts.base = createCheckedImage (Image::RGB, view.area.getWidth(), view.area.getHeight(), false);
        parts.area = view.area;
        parts.scale = view.scale;
        parts.fraction = view.fraction;
        parts.displayScale = view.displayScale;
        parts.sheetToPicture = AffineTransform::scale (view.scale).translated (offset);
        belowSource = editor.belowImage;

        constexpr float square = 12;
        Graphics g (parts.base);
        g.fillAll (ground); // shines through where the sheet's edge covers part of a pixel
        g.addTransform (AffineTransform::scale (view.displayScale).translated (offset));
        const auto shown = size * (view.scale / view.displayScale);
        g.fillCheckerBoard ({ shown.x, shown.y }, square, square, Colour (0xffdddddd), Colour (0xffbbbbbb));

        if (belowSource.isValid())
            drawOverSheet (parts.base, belowSource);
    }

    const auto makeLayer = [&]
    { return createCheckedImage (Image::ARGB, view.area.getWidth(), view.area.getHeight(), true); };

    if (const auto material = design.getMaterialImage(); isNew || material != parts.materialSource)
    {
        parts.materialSource = material;
        parts.material = {};

        if (material.isValid())
        {
            parts.material = makeLayer();
            Graphics g (parts.material);
            g.setImageResamplingQuality (Graphics::highResamplingQuality);
            g.setFillType (design.getMaterialFill (parts.sheetToPicture));
            g.fillAll();
        }
    }

    if (const auto above = editor.showLayersAbove ? editor.aboveImage : Image(); isNew || above != aboveSource)
    {
        aboveSource = above;
        parts.above = {};

        if (above.isValid())
        {
            parts.above = makeLayer();
            drawOverSheet (parts.above, above);
        }
    }
}

SheetPictureParams KelvaneDesignEditor::Canvas::captureSheetPictureParams() const
{
    auto params = pictureParts;
    params.aboveOpacity = editor.aboveOpacity;
    return params;
}

void KelvaneDesignEditor::Canvas::adoptSheetPicture (const SheetPictureParams& params, const Image& picture)
{
    // The parts are drawn anew by the next paint only, so they may themselves be behind the design.
    const bool partsAreCurrent = pictureParts.materialSource == editor.design.getMaterialImage()
                                 && aboveSource == (editor.showLayersAbove ? editor.aboveImage : Image());
    sheetPicture = partsAreCurrent && params == captureSheetPictureParams() ? picture : Image();
}

void KelvaneDesignEditor::Canvas::dropSheetPicture() { sheetPicture = {}; }

void KelvaneDesignEditor::Canvas::clearCaches()
{
    sheetPicture = belowSource = aboveSource = {};
    pictureParts = {};
    outlines.clear();
}

// Outlines of items

void KelvaneDesignEditor::Canvas::paintItemOutlines (Graphics& g, float displayScale)
{
    const auto& items = editor.design.items;
    outlines.resize (items.size());

    for (size_t i = 0; i < items.size(); ++i)
    {
        auto& item = items[i];
        const bool isSelected = editor.isItemSelected ((int) i);

        // The picture of the sheet shows material that is there, once it is up to date.
        if (item.hasOutline() && (item.visible || isSelected)
            && (isSelected || item.subtract || item.engraveLayer || ! editor.hasCurrentResult()))
            paintItemOutline (g, item, outlines[i], isSelected, displayScale);
    }
}

void KelvaneDesignEditor::Canvas::paintItemOutline (Graphics& g, const KelvaneDesignItem& item, ItemOutline& kept,
                                                    bool isSelected, float displayScale)
{
    const auto size = getSheetSize();
    const auto toPixels = item.getTransformToSheet (size.x, size.y).followedBy (sheetToView()).scaled (displayScale);
    const auto whole = floorOf ({ toPixels.getTranslationX(), toPixels.getTranslationY() });
    const auto transform = toPixels.translated (-whole);
    const auto colour = isSelected ? selectedColour : Colours::white.withAlpha (0.35f);
    const auto& outline = item.getEffectiveOutline();

    const auto bounds =
        outline.getBoundsTransformed (transform).expanded (3 * displayScale).getSmallestIntegerContainer();
    const auto visible =
        (getLocalBounds().toFloat() * displayScale - whole).getSmallestIntegerContainer().getIntersection (bounds);

    if (visible.isEmpty())
        return;

    if (kept.picture.isNull() || kept.transform != transform || kept.colour != colour
        || kept.displayScale != displayScale || ! kept.area.contains (visible) || kept.outline != outline)
    {
        const auto area = visible.expanded (roundToInt (keptMargin * displayScale)).getIntersection (bounds);
        kept = { outline, transform,    area,
                 colour,  displayScale, createCheckedImage (Image::ARGB, area.getWidth(), area.getHeight(), true) };

        Graphics picture (kept.picture);
        picture.setColour (colour);
        picture.strokePath (outline, PathStrokeType ((isSelected ? outlineWidth : thinLine) * displayScale),
                            transform.translated (-area.getPosition().toFloat()));
        limitOutlineMemory (kept);
    }

    g.setOpacity (1);
    g.drawImageTransformed (kept.picture, AffineTransform::scale (1 / displayScale)
                                              .translated ((kept.area.getPosition().toFloat() + whole) / displayScale));
}

void KelvaneDesignEditor::Canvas::limitOutlineMemory (const ItemOutline& toKeep)
{
    constexpr int64 maximumBytes = 64 << 20;
    const auto bytes = [] (const ItemOutline& o) { return (int64) o.picture.getWidth() * o.picture.getHeight() * 4; };
    int64 total = 0;

    for (auto& outline : outlines)
        total += bytes (outline);

    for (auto& outline : outlines)
    {
        if (total <= maximumBytes)
            break;

        if (&outline == &toKeep)
            continue;

        total -= bytes (outline);
        outline.picture = {};
    }
}

void KelvaneDesignEditor::Canvas::paintNewShape (Graphics& g)
{
    const auto* item = editor.getPrimaryItem();

    if (item == nullptr)
        return;

    const auto size = getSheetSize();
    const auto outline = item->getOutlineOnSheet (size.x, size.y);
    const Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (getClipToSheet());
    g.setColour (accent.withAlpha (0.18f));
    g.fillPath (outline, sheetToView());
    g.setColour (accent);
    g.strokePath (outline, PathStrokeType (outlineWidth), sheetToView());
}

// The selection

void KelvaneDesignEditor::Canvas::paintSelection (Graphics& g)
{
    paintAlignmentGuides (g);

    if (! isItemToolBusy())
        itemTool->refreshFromSelection();

    if (itemTool->isGroup())
    {
        const auto size = getSheetSize();
        g.setColour (Colours::white.withAlpha (0.25f));

        for (size_t i = 0; i < editor.design.items.size(); ++i)
        {
            auto& item = editor.design.items[i];

            if (! editor.isItemSelected ((int) i) || ! item.hasOutline())
                continue;

            Path box;
            box.addRectangle (item.getEffectiveOutline().getBounds());
            g.strokePath (box, PathStrokeType (thinLine),
                          item.getTransformToSheet (size.x, size.y).followedBy (sheetToView()));
        }
    }

    itemTool->paintOverlay (g, kUnsetRect);
}

void KelvaneDesignEditor::Canvas::collectSnapTargets()
{
    snapTargets.clear();
    const auto* primary = editor.getPrimaryItem();

    if (primary == nullptr || ! editor.toolBar->showsAlignmentGuides())
        return;

    const auto size = getSheetSize();
    dragItemId = primary->id;
    dragStartCentre = { primary->placement.center.x, primary->placement.center.y };
    dragSelectionBounds = {};
    snapTargets.push_back ({ (float) size.x, (float) size.y });

    for (size_t i = 0; i < editor.design.items.size(); ++i)
    {
        auto& item = editor.design.items[i];

        if (! item.hasOutline())
            continue;

        const auto bounds = item.getEffectiveOutline().getBoundsTransformed (item.getTransformToSheet (size.x, size.y));

        if (! editor.isItemSelected ((int) i))
        {
            if (item.visible)
                snapTargets.push_back (bounds);
        }
        else if (dragSelectionBounds.isEmpty())
        {
            dragSelectionBounds = bounds;
        }
        else if (! bounds.isEmpty())
        {
            dragSelectionBounds = dragSelectionBounds.getUnion (bounds);
        }
    }
}

/** The edge or centre of another item that the moved box is nearest to, within a tolerance. */
static bool findGuide (const std::vector<Range<float>>& targets, Range<float> moved, float tolerance, float& guide)
{
    const auto places = [] (Range<float> r) {
        return std::array<float, 3> { r.getStart(), r.getStart() + r.getLength() / 2, r.getEnd() };
    };
    bool found = false;

    for (auto& target : targets)
    {
        for (const float place : places (target))
        {
            for (const float own : places (moved))
            {
                if (const float distance = std::abs (own - place); distance <= tolerance)
                {
                    tolerance = distance;
                    guide = place;
                    found = true;
                }
            }
        }
    }

    return found;
}

void KelvaneDesignEditor::Canvas::paintAlignmentGuides (Graphics& g)
{
    const auto* primary = editor.getPrimaryItem();

    if (! isItemToolBusy() || ! itemTool->isMoving() || snapTargets.empty() || primary == nullptr
        || primary->id != dragItemId)
        return;

    const auto moved = Point<float> (primary->placement.center.x, primary->placement.center.y) - dragStartCentre;

    if (moved.isOrigin())
        return;

    constexpr float reach = 4; // view pixels
    const auto sheet = getSheetArea();
    const auto size = getSheetSize().toFloat();
    const auto box = dragSelectionBounds + moved * size;
    const float tolerance = reach * size.x / sheet.getWidth();
    std::vector<Range<float>> columns, rows;

    for (auto& target : snapTargets)
    {
        columns.push_back (target.getHorizontalRange());
        rows.push_back (target.getVerticalRange());
    }

    const Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (getClipToSheet());
    g.setColour (accent.withAlpha (0.45f));
    float guide = 0;

    if (findGuide (columns, box.getHorizontalRange(), tolerance, guide))
        g.drawVerticalLine (roundToInt (sheet.getX() + guide * sheet.getWidth() / size.x), sheet.getY(),
                            sheet.getBottom());

    if (findGuide (rows, box.getVerticalRange(), tolerance, guide))
        g.drawHorizontalLine (roundToInt (sheet.getY() + guide * sheet.getHeight() / size.y), sheet.getX(),
                              sheet.getRight());
}

// Bridges and what is being drawn

const KelvaneBridge* KelvaneDesignEditor::Canvas::getBridge (int index) const
{
    return editor.design.textSheet.getBridge (index, editor.result.solvedBridges);
}

Line<float> KelvaneDesignEditor::Canvas::getBridgeInView (const KelvaneBridge& bridge) const
{
    const auto area = getSheetArea();
    return { area.getRelativePoint (bridge.x1, bridge.y1), area.getRelativePoint (bridge.x2, bridge.y2) };
}

void KelvaneDesignEditor::Canvas::paintBridges (Graphics& g)
{
    const int drawn = (int) editor.design.textSheet.bridges.size();

    for (int i = 0; i < drawn || editor.tool == editBridgesTool; ++i)
    {
        const auto* bridge = getBridge (i);

        if (bridge == nullptr)
            break;

        const auto line = getBridgeInView (*bridge);
        const bool isSelected = i == editor.selectedBridge;

        // Artwork that was moved can have taken its end beyond the sheet.
        const Graphics::ScopedSaveState state (g);

        if (! isSelected)
            g.reduceClipRegion (getClipToSheet());

        if (isSelected && bridgeEdited && isBridgeGesture())
        {
            g.setColour (Colour (0x99a05cff));
            g.drawLine (line,
                        (float) (editor.design.textSheet.bridgeMM * getSheetArea().getWidth() / editor.design.widthMM));
        }

        g.setColour (isSelected ? Colours::yellow : Colours::cyan.withAlpha (0.6f));
        g.drawLine (line, 2);

        if (isSelected)
            for (auto end : { line.getStart(), line.getEnd() })
                g.fillEllipse (Rectangle<float> (10, 10).withCentre (end));
    }
}

void KelvaneDesignEditor::Canvas::paintMarquee (Graphics& g)
{
    const Rectangle<float> area (marqueeStart, marqueeEnd);
    g.setColour (accent.withAlpha (0.12f));
    g.fillRect (area);
    g.setColour (accent.withAlpha (0.85f));
    g.drawRect (area, thinLine);
}

void KelvaneDesignEditor::Canvas::paintLasso (Graphics& g)
{
    const auto sheet = getSheetArea();
    const auto inView = [&] (Point<float> point) { return sheet.getRelativePoint (point.x, point.y); };
    const auto first = inView (lassoPoints.front()), last = inView (lassoPoints.back());
    Path line;
    line.startNewSubPath (first);

    for (auto& point : lassoPoints)
        line.lineTo (inView (point));

    auto loop = line;
    loop.closeSubPath();
    g.setColour (accent.withAlpha (0.18f));
    g.fillPath (loop);
    g.setColour (accent);
    g.strokePath (line, PathStrokeType (outlineWidth));
    g.drawEllipse (Rectangle<float> (10, 10).withCentre (first), outlineWidth);

    if (lassoPoints.size() > 1)
    {
        const float dashes[] = { 4, 4 };
        g.setColour (accent.withAlpha (0.7f));
        g.drawDashedLine ({ last, first }, dashes, 2, 1.2f);
    }
}
