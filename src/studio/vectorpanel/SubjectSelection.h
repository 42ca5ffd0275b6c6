#pragma once

#include "engine/vectorize/VectorizeRecords.h"

/** What the user keeps of a picture, the history of that, and a red veil to lay over what is left out.

    The worker, its results and the history hold on to masks that once were current. Painting therefore begins with
    ensureMask, which gives the mask pixels of its own. Message thread only. */
class SubjectSelection
{
public:
    SubjectSelection();

    const VectorizeSelectionState& get() const { return current; }
    void set (const VectorizeSelectionState&);
    void setBox (Rectangle<float> box) { current.box = box; }
    void clearStrokes() { current.strokes.clear(); }
    void addStroke (const KelvaneSmartStroke& stroke) { current.strokes.push_back (stroke); }

    bool hasBox() const { return ! current.box.isEmpty(); }
    bool keepsWholePicture() const;

    /** Begins a new history with the whole picture. */
    void reset();

    /** Records what is current; steps that were undone are lost. */
    void record();

    bool canStep (int delta) const { return isPositiveAndBelow (position + delta, (int) history.size()); }
    void step (int delta);

    /** Back to what was recorded last. */
    void revert() { step (0); }

    /** Makes a mask if there is none. */
    void ensureMask (const Image& picture);

    /** Keeps or removes what a round brush covers; its edge is one pixel soft. Everything is in pixels of the mask.
        @returns the pixels that changed */
    Rectangle<int> paintLine (Line<float> line, float radius, bool keep);

    /** Of the mask's size; null when there is none. */
    const Image& getVeil() const { return veil; }

private:
    void updateVeil (Rectangle<int> area);

    VectorizeSelectionState current;
    std::vector<VectorizeSelectionState> history; // never empty
    int position = 0;
    Image veil;
};
