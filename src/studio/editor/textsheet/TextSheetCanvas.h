#pragma once

#include "studio/editor/textsheet/KelvaneTextSheetEditor.h"

/** Shows the text sheet and edits its lettering's place, its openings and its bridges with the editor's tool. Places on
    the sheet are fractions of its width and height. */
class KelvaneTextSheetEditor::Canvas : public Component
{
public:
    explicit Canvas (KelvaneTextSheetEditor&);

    /** Shows the whole sheet. */
    void fit();

    bool isPressed() const { return pressed; }
    Rectangle<float> getSheetArea() const;
    Point<float> viewToSheet (Point<float>) const;

    void paint (Graphics&) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void mouseWheelMove (const MouseEvent&, const MouseWheelDetails&) override;
    bool keyPressed (const KeyPress& key) override { return editor.keyPressed (key); }

private:
    static constexpr int noHandle = -1;

    AffineTransform getSheetToView() const;
    int countBridges (bool withAutomatic) const;
    Line<float> getBridgeInView (int index) const;

    void paintSheet (Graphics&) const;
    void paintOpenings (Graphics&) const;
    void paintBridges (Graphics&) const;

    int findHandle (Point<float> inView) const;
    void select (Point<float> inView);
    void beginShape();
    void dragOpening (Point<float> place);
    bool dragBridge (Point<float> offset);

    KelvaneTextSheetEditor& editor;
    KelvaneTextSheet& sheet; // the editor's
    double zoom = 1;
    Point<float> pan; // view pixels

    // The gesture
    bool pressed = false, panning = false, bridgeEdited = false;
    int handle = noHandle; // an opening's corner, clockwise from the top left, or a bridge's end
    Point<float> pressPoint, pressPan;
    KelvaneTextDesign pressDesign;
};
