#pragma once

#include "engine/design/KelvaneTraceResult.h"
#include "studio/vectorpanel/BackgroundDrawing.h"
#include "studio/vectorpanel/SelectionToolIcons.h"
#include "studio/vectorpanel/SubjectSelection.h"

/** Shows a picture and what was traced of it, and lets the user select the subject on it with five tools. Points on the
    picture are fractions of its size. */
class VectorizePreview : public Component
{
public:
    enum ViewMode
    {
        vectors = 1,
        original,
        compare
    };

    /** Told what the user does to the selection. */
    class Callback
    {
    public:
        virtual ~Callback() = default;

        /** From now on the selection differs from what was traced. */
        virtual void selectionPressBegan() = 0;
        virtual void selectionPressCancelled() = 0;
        virtual void selectionPainted() = 0;

        /** The box or its hints have changed.
            @param fresh  there is a new box */
        virtual void subjectWanted (bool fresh) = 0;
    };

    VectorizePreview (SubjectSelection&, Callback&);
    ~VectorizePreview() override;

    /** @param image  null for none; the view goes back to the whole picture */
    void setPicture (const Image&);
    const Image& getPicture() const { return picture; }

    /** @param crop  the part of the picture that was traced */
    void setTrace (std::shared_ptr<const KelvaneTraceResult>, Rectangle<float> crop = { 0, 0, 1, 1 });

    void setViewMode (int mode);
    int getViewMode() const { return viewMode; }
    void setTool (SelectionTool);

    /** In pixels of the screen. */
    void setBrushSize (float diameter);

    /** While the subject is looked for the selection stays as it is; the view can still be moved. */
    void setWaiting (bool);

    bool isPressActive() const { return pressActive; }

    /** Gives up a stroke or box that is being drawn. */
    void cancelPress();

    void resetView();

    void paint (Graphics&) override;
    void mouseMove (const MouseEvent&) override;
    void mouseExit (const MouseEvent&) override;
    void mouseDown (const MouseEvent&) override;
    void mouseDrag (const MouseEvent&) override;
    void mouseUp (const MouseEvent&) override;
    void mouseWheelMove (const MouseEvent&, const MouseWheelDetails&) override;

private:
    Rectangle<float> getImageArea() const;
    Point<float> toImagePoint (Point<float>) const;
    AffineTransform fractionsToView() const;
    float getBrushWidth() const; // a fraction of the picture's width

    /** @param part   of the picture, in fractions
        @param reach  how far around it something is drawn, in the view */
    void repaintPart (Rectangle<float> part, float reach = 0);

    void moveBrushRing (Point<float> position, bool inside);
    Rectangle<int> getBrushRingArea() const;
    void paintMask (Point<float> to);

    void paintPicture (Graphics&);
    bool paintPieces (Graphics&); // false while there are none to show
    void paintGround (Graphics&);
    void paintSelectionMarks (Graphics&);
    void paintHintStroke (Graphics&, const KelvaneSmartStroke&);

    SubjectSelection& selection;
    Callback& callback;

    Image picture;
    std::shared_ptr<const KelvaneTraceResult> trace;
    BackgroundDrawing pictureDrawing, traceDrawing;
    Image checkerBoard { Image::RGB, 24, 24, false }; // one tile, shows where the picture is transparent

    int viewMode = original;
    double zoom = 1; // 1 to 8, 1 shows all of the picture
    Point<float> pan, panAtPress;

    SelectionTool tool = SelectionTool::smartSelect, pressTool = tool;
    float brushSize = 32;
    bool waiting = false, panning = false, pressActive = false, mouseInside = false;
    Point<float> mousePosition;
    Point<float> pressPoint, lastPoint; // on the picture
    KelvaneSmartStroke stroke;          // being drawn
};
