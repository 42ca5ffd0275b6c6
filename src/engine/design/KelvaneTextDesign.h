#pragma once

#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "engine/sheetbuild/KelvaneTextSheet.h"
#include "framework/core/Parallel.h"
#include "framework/core/SxPlacement.h"

/** A piece of lettering: the text and its type, how its sheet is built, and where it sits.

    The outline is laid out in a frame, its bounds centred there. It is as old as the last call of buildTextPath. The
    placement, relative to a canvas of 1 x 1, puts the frame on a sheet. */
struct KelvaneTextDesign
{
    static constexpr float frameWidth = 1000, frameHeight = 300, letterHeight = 220;

    KelvaneTextSheet textSheet;
    String text;
    String fontName;
    int style = Font::bold;  // the toolkit's font flags for bold and italic
    int alignment = 1;       // 0 left, 1 centred, 2 right
    float letterSpacing = 0; // as a fraction of the letter height
    SxPlacement placement { {}, { 1.0f, 1.0f } };
    Path outline;

    /** The keys under which a record stores its lettering. Text and outline have places of their own there. */
    struct Keys
    {
        const char *fontName, *style, *alignment, *letterSpacing;
        int spacingDigits;
    };

    template <typename Lettering, typename Visitor>
    static void visitFields (Lettering&, const Visitor&, const Keys&);

    /** Of the letters in the frame. */
    Font getFont() const;

    void buildTextPath();

    /** A sentence for the user that names the characters which buildTextPath leaves out; empty when there are none. */
    String describeMissingLetters() const;

    static AffineTransform getFrameToUnitBox();

    /** The outline on a sheet of that size, in the units of the size. */
    Path getPlacedTextPath (double sheetWidth, double sheetHeight) const;
};

template <typename Lettering, typename Visitor>
void KelvaneTextDesign::visitFields (Lettering& lettering, const Visitor& visit, const Keys& keys)
{
    // Every member, so that the compiler sends whoever adds one here. What is visited is stored.
    [[maybe_unused]] auto& [textSheet, text, fontName, style, alignment, letterSpacing, placement, outline] = lettering;

    visit (keys.fontName, lettering.fontName);
    visit (keys.style, lettering.style, 0, 3);
    visit (keys.alignment, lettering.alignment, 0, 2);
    visit (keys.letterSpacing, lettering.letterSpacing, -0.05, 0.3, keys.spacingDigits);
}

/** Maps the unit box of a placement that is relative to a canvas of 1 x 1 onto a sheet. */
AffineTransform getQuadOnSheet (SxPlacement, double sheetWidth, double sheetHeight);

/** Builds the sheet of placed lettering: solid letters in a frame, or letters cut out of a whole sheet.
    @param sheetOutline  replaces the rectangular sheet; may be null */
KelvaneSheetResult buildTextSheet (const Path& placedText, double widthMM, double heightMM, const KelvaneTextSheet&,
                                   const CancelCallback&, const Path* sheetOutline = nullptr);
