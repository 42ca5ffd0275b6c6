#pragma once

#include "engine/render/KelvaneAssemblyRender.h"

inline Path rectangle (float x, float y, float width, float height)
{
    Path path;
    path.addRectangle (x, y, width, height);
    return path;
}

/** A night landscape of several sheets, put together in the ways that the program pictures a piece. */
struct ExamplePiece
{
    using Pieces = std::vector<KelvaneAssemblyPiece>;

    /** The lowest sheet is the sky; each further one is a frame around a lower skyline. */
    Path getOutline (int sheet, float overhangMM = 0) const;

    /** On spacers, without a box. */
    Pieces makeStack() const;

    /** With room for lights behind the sheets; adds the gaps to the scene. */
    Pieces makeBox (KelvaneBoxScene&) const;

    Pieces makePapercut (KelvaneBoxScene&) const;
    KelvaneProductScene makeLaidOutSheets() const;
    KelvaneEdgeLitSign makeSign() const;

    /** The sheets in their colours of paper, on white. */
    Image makePrint() const;

    /** @param thicknessMM  0 for paper */
    std::vector<KelvaneLeftoverPiece> makeLeftovers (double thicknessMM) const;

    int numSheets = 5;
    float widthMM = 200, heightMM = 150;
    std::function<FillType (int sheet)> material = [] (int) { return Colour (0xffdcc29a); };
};
