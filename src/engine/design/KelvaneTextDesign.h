#pragma once

#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "engine/sheetbuild/KelvaneTextSheet.h"
#include "framework/core/Parallel.h"
#include "framework/core/SxPlacement.h"

/** A piece of lettering: the text and its type, how its sheet is built, and where it sits.

    The outline is laid out in a frame of 1000 x 300 units with letters 220 high, its bounds centred in the frame. It is
   as old as the last call of buildTextPath. The placement, relative to a canvas of 1 x 1, puts the frame on a sheet. */
struct KelvaneTextDesign
{
    KelvaneTextSheet textSheet;
    String text;
    String fontName;
    int style = Font::bold;  // the toolkit's font flags for bold and italic
    int alignment = 1;       // 0 left, 1 centred, 2 right
    float letterSpacing = 0; // as a fraction of the letter height
    SxPlacement placement { {}, { 1.0f, 1.0f } };
    Path outline;

    void buildTextPath();

    /** Whether the toolkit can lay out all of its lines. */
    bool isPlain() const;

    /** A sentence for the user that names the characters which buildTextPath leaves out; empty when there are none. */
    String describeMissingLetters() const;

    static AffineTransform getFrameToUnitBox();

    /** The outline on a sheet of that size, in the units of the size. */
    Path getPlacedTextPath (double sheetWidth, double sheetHeight) const;

private:
    Font getFont() const;
};

/** Maps the unit box of a placement that is relative to a canvas of 1 x 1 onto a sheet. */
AffineTransform getQuadOnSheet (SxPlacement, double sheetWidth, double sheetHeight);

/** Builds the sheet of placed lettering: solid letters in a frame, or letters cut out of a whole sheet.
    @param sheetOutline  replaces the rectangular sheet; may be null */
KelvaneSheetResult buildTextSheet (const Path& placedText, double widthMM, double heightMM, const KelvaneTextSheet&,
                                   const CancelCallback&, const Path* sheetOutline = nullptr);
