#include "studio/editor/textsheet/TextSheetCanvas.h"

namespace
{
constexpr float marginPixels = 20, handleReach = 10, bridgeReach = 9;
constexpr size_t mostOpenings = 512, mostBridges = 512;
const Colour selectedColour (0xffffff00), drawnBridgeColour (0x99a05cff);

Rectangle<float> getBox (const KelvaneTextOpening& opening) { return { opening.x, opening.y, opening.w, opening.h }; }

void setBox (KelvaneTextOpening& opening, Rectangle<float> box)
{
    opening = { opening.ellipse, box.getX(), box.getY(), box.getWidth(), box.getHeight() };
}

std::array<Point<float>, 4> getCorners (Rectangle<float> box)
{
    return { box.getTopLeft(), box.getTopRight(), box.getBottomRight(), box.getBottomLeft() };
}
} // namespace

KelvaneTextSheetEditor::Canvas::Canvas (KelvaneTextSheetEditor& owner)
    : Component ("sheetCanvas")
    , editor (owner)
    , sheet (owner.design.textSheet)
{
    setComponentID (getName());
    setOpaque (true);
    setWantsKeyboardFocus (true);
}

void KelvaneTextSheetEditor::Canvas::fit()
{
    zoom = 1;
    pan = {};
    pressed = false;
    repaint();
}

Rectangle<float> KelvaneTextSheetEditor::Canvas::getSheetArea() const
{
    const auto& page = editor.document;
    const auto room = getLocalBounds().toFloat().reduced (marginPixels);
    const auto pixelsPerMM = jmin (room.getWidth() / page.widthMM, room.getHeight() / page.heightMM) * zoom;
    return Rectangle<double> (page.widthMM * pixelsPerMM, page.heightMM * pixelsPerMM)
        .toFloat()
        .withCentre (room.getCentre() + pan);
}

AffineTransform KelvaneTextSheetEditor::Canvas::getSheetToView() const
{
    const auto area = getSheetArea();
    return AffineTransform::scale (area.getWidth(), area.getHeight()).translated (area.getPosition());
}

Point<float> KelvaneTextSheetEditor::Canvas::viewToSheet (Point<float> inView) const
{
    return inView.transformedBy (getSheetToView().inverted());
}

int KelvaneTextSheetEditor::Canvas::countBridges (bool withAutomatic) const
{
    return (int) (sheet.bridges.size()
                  + (withAutomatic && sheet.autoSupports ? editor.result.solvedBridges.size() : 0));
}

Line<float> KelvaneTextSheetEditor::Canvas::getBridgeInView (int index) const
{
    const auto& bridge = *sheet.getBridge (index, editor.result.solvedBridges);
    Line<float> line (bridge.x1, bridge.y1, bridge.x2, bridge.y2);
    line.applyTransform (getSheetToView());
    return line;
}

// Painting

void KelvaneTextSheetEditor::Canvas::paint (Graphics& g)
{
    g.fillAll (Colour (0xff252525));

    const auto pixels = getSheetArea().getSmallestIntegerContainer();
    g.reduceClipRegion (pixels);
    g.fillCheckerBoard (pixels.toFloat(), 12, 12, Colour (0xffdddddd), Colour (0xffbbbbbb));
    g.setOpacity (1);
    g.drawImage (editor.picture, getSheetArea().toType<int>().toFloat());

    paintSheet (g);
    paintOpenings (g);
    paintBridges (g);
}

void KelvaneTextSheetEditor::Canvas::paintSheet (Graphics& g) const
{
    const auto& page = editor.document;
    const auto& result = editor.result;
    const auto toView =
        AffineTransform::scale ((float) (1 / page.widthMM), (float) (1 / page.heightMM)).followedBy (getSheetToView());

    for (auto [path, colour] :
         { std::pair (&result.outline, editor.colour), std::pair (&result.automaticBridgeMaterial, Colour (0x8800baca)),
           std::pair (&result.drawnBridgeMaterial, drawnBridgeColour),
           std::pair (&result.loosePieces, Colour (0xaaff5050)) })
    {
        g.setColour (colour);
        g.fillPath (*path, toView);
    }

    // Where the lettering will be, while the sheet above is an older one.
    if (! editor.hasCurrentResult())
    {
        g.setColour (Colours::white.withAlpha (0.6f));
        g.strokePath (editor.design.getPlacedTextPath (page.widthMM, page.heightMM), PathStrokeType (0.3f), toView);
    }
}

void KelvaneTextSheetEditor::Canvas::paintOpenings (Graphics& g) const
{
    for (int i = 0; i < (int) sheet.openings.size(); ++i)
    {
        const auto& opening = sheet.openings[(size_t) i];
        const auto box = getBox (opening).transformedBy (getSheetToView());
        g.setColour (i == editor.selectedOpening ? selectedColour : Colours::white.withAlpha (0.45f));

        if (opening.ellipse)
            g.drawEllipse (box, 1.5f);
        else
            g.drawRect (box, 1.5f);

        if (i == editor.selectedOpening)
            for (auto corner : getCorners (box))
                g.fillRect (Rectangle<float> (8, 8).withCentre (corner));
    }
}

void KelvaneTextSheetEditor::Canvas::paintBridges (Graphics& g) const
{
    for (int i = 0; i < countBridges (editor.getTool() == Tool::edit); ++i)
    {
        const auto line = getBridgeInView (i);
        const bool isSelected = i == editor.selectedBridge;

        if (isSelected && bridgeEdited)
        {
            g.setColour (drawnBridgeColour);
            g.drawLine (line, (float) (sheet.bridgeMM / editor.document.widthMM) * getSheetArea().getWidth());
        }

        g.setColour (isSelected ? selectedColour : Colours::cyan);
        g.drawLine (line, 2);

        if (isSelected)
            for (auto end : { line.getStart(), line.getEnd() })
                g.fillEllipse (Rectangle<float> (10, 10).withCentre (end));
    }
}

// Gestures

void KelvaneTextSheetEditor::Canvas::mouseDown (const MouseEvent& event)
{
    grabKeyboardFocus();
    editor.pushHistory();

    pressed = true;
    bridgeEdited = false;
    panning = event.mods.isAltDown() || event.mods.isMiddleButtonDown();
    pressPoint = viewToSheet (event.position);
    pressPan = pan;
    pressDesign = editor.design;

    if (panning)
        return;

    const bool edits = editor.getTool() == Tool::edit;
    handle = edits ? findHandle (event.position) : noHandle;

    if (handle != noHandle)
        return;

    editor.clearSelection();

    if (edits)
        select (event.position);
    else
        beginShape();

    editor.refreshButtons();
    repaint();
}

int KelvaneTextSheetEditor::Canvas::findHandle (Point<float> inView) const
{
    std::vector<Point<float>> handles;

    if (isPositiveAndBelow (editor.selectedOpening, sheet.openings.size()))
    {
        for (auto corner : getCorners (getBox (sheet.openings[(size_t) editor.selectedOpening])))
            handles.push_back (corner.transformedBy (getSheetToView()));
    }
    else if (isPositiveAndBelow (editor.selectedBridge, countBridges (true)))
    {
        const auto line = getBridgeInView (editor.selectedBridge);
        handles = { line.getStart(), line.getEnd() };
    }

    for (size_t i = 0; i < handles.size(); ++i)
        if (handles[i].getDistanceFrom (inView) < handleReach)
            return (int) i;

    return noHandle;
}

void KelvaneTextSheetEditor::Canvas::select (Point<float> inView)
{
    Point<float> nearest;

    for (int i = countBridges (editor.hasCurrentResult()); --i >= 0 && editor.selectedBridge < 0;)
        if (getBridgeInView (i).getDistanceFromPoint (inView, nearest) < bridgeReach)
            editor.selectedBridge = i;

    for (int i = (int) sheet.openings.size(); --i >= 0 && editor.selectedBridge < 0 && editor.selectedOpening < 0;)
        if (getBox (sheet.openings[(size_t) i]).contains (pressPoint))
            editor.selectedOpening = i;
}

void KelvaneTextSheetEditor::Canvas::beginShape()
{
    const auto tool = editor.getTool();

    if ((tool == Tool::rectangleOpening || tool == Tool::ellipseOpening) && sheet.openings.size() < mostOpenings)
    {
        editor.selectedOpening = (int) sheet.openings.size();
        sheet.openings.push_back ({ tool == Tool::ellipseOpening, pressPoint.x, pressPoint.y, 0, 0 });
    }
    else if (tool == Tool::addBridge && sheet.bridges.size() < mostBridges)
    {
        editor.selectedBridge = (int) sheet.bridges.size();
        sheet.bridges.push_back ({ pressPoint.x, pressPoint.y, pressPoint.x, pressPoint.y });
    }
}

void KelvaneTextSheetEditor::Canvas::mouseDrag (const MouseEvent& event)
{
    if (! pressed)
        return;

    if (panning)
    {
        pan = pressPan + event.position - event.mouseDownPosition;
        return repaint();
    }

    const auto place = viewToSheet (event.position), offset = place - pressPoint;

    if (editor.getTool() == Tool::moveText)
    {
        auto& placement = editor.design.placement;
        placement.center.x = pressDesign.placement.center.x + offset.x;
        placement.center.y = pressDesign.placement.center.y + offset.y;
        placement.updateCorners();
    }
    else if (editor.selectedOpening >= 0)
    {
        dragOpening (place);
    }
    else if (editor.selectedBridge >= 0)
    {
        bridgeEdited = dragBridge (offset) || bridgeEdited;

        if (bridgeEdited)
            editor.showBridgeDragStatus();

        return;
    }

    editor.requestBuild (false);
}

void KelvaneTextSheetEditor::Canvas::dragOpening (Point<float> place)
{
    const auto index = (size_t) editor.selectedOpening;

    if (editor.getTool() != Tool::edit)
        return setBox (sheet.openings[index], { pressPoint, place });

    const auto before = getBox (pressDesign.textSheet.openings[index]);
    setBox (sheet.openings[index], handle == noHandle
                                       ? before + (place - pressPoint)
                                       : Rectangle<float> (getCorners (before)[(size_t) (handle + 2) % 4], place));
}

/** False when the bridge stays as it is. */
bool KelvaneTextSheetEditor::Canvas::dragBridge (Point<float> offset)
{
    if ((offset.getDistanceFromOrigin() <= 1e-6f && ! bridgeEdited) || ! editor.makeBridgeEditable())
        return false;

    // It has just been drawn, or was an automatic one.
    const auto index = (size_t) editor.selectedBridge;

    if (index >= pressDesign.textSheet.bridges.size())
        pressDesign = editor.design;

    const auto movedEnd = editor.getTool() == Tool::addBridge ? 1 : handle;
    const auto first = movedEnd != 1 ? offset : Point<float>(), second = movedEnd != 0 ? offset : Point<float>();

    auto& bridge = sheet.bridges[index] = pressDesign.textSheet.bridges[index];
    bridge.x1 += first.x;
    bridge.y1 += first.y;
    bridge.x2 += second.x;
    bridge.y2 += second.y;
    return true;
}

void KelvaneTextSheetEditor::Canvas::mouseUp (const MouseEvent&)
{
    bridgeEdited = false;

    if (! std::exchange (pressed, false) || panning)
        return;

    // What a mere click has made goes without a trace in the history.
    if (const auto i = editor.selectedOpening; i >= 0 && getBox (sheet.openings[(size_t) i]).isEmpty())
    {
        sheet.openings.erase (sheet.openings.begin() + i);
        editor.clearSelection();
    }

    if (const auto i = editor.selectedBridge;
        isPositiveAndBelow (i, sheet.bridges.size()) && getBridgeInView (i).getLength() == 0)
    {
        sheet.bridges.erase (sheet.bridges.begin() + i);
        editor.clearSelection();
    }

    editor.requestBuild (true);
    editor.refreshControls();
}

void KelvaneTextSheetEditor::Canvas::mouseWheelMove (const MouseEvent& event, const MouseWheelDetails& wheel)
{
    const auto underPointer = viewToSheet (event.position);
    zoom = jlimit (0.25, 8.0, zoom * std::pow (1.25, 4.0 * wheel.deltaY));
    pan += event.position - underPointer.transformedBy (getSheetToView());
    repaint();
}
