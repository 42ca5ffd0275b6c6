#include "engine/design/KelvaneTextDesign.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"

#include <gtest/gtest.h>

namespace
{
KelvaneTextDesign layOut (const char* text, const String& font = "DejaVu Sans", float spacing = 0)
{
    KelvaneTextDesign design;
    design.text = String::fromUTF8 (text);
    design.fontName = font;
    design.letterSpacing = spacing;
    design.buildTextPath();
    return design;
}

/** The areas of the connected pieces from left to right. */
std::vector<double> measurePieces (const char* text, float spacing = 0)
{
    auto pieces = splitPathIntoPieces (layOut (text, "DejaVu Sans", spacing).outline);
    std::sort (pieces.begin(), pieces.end(),
               [] (auto& a, auto& b) { return a.getBounds().getCentreX() < b.getBounds().getCentreX(); });

    std::vector<double> areas;

    for (auto& piece : pieces)
        areas.push_back (sheetPathsArea (piece));

    return areas;
}
} // namespace

TEST (Lettering, ReadsInTheDirectionOfItsScript)
{
    const std::pair<const char*, std::vector<const char*>> cases[] = {
        { "שלום", { "ם", "ו", "ל", "ש" } },
        { "ab שלום 12", { "a", "b", "1", "2", "ם", "ו", "ל", "ש" } },
        { "\u2067ab\u2069 \u202eab\u202c", { "a", "b", "b", "a" } }, // marks of direction have no outline
    };

    for (auto& [text, letters] : cases)
    {
        const auto areas = measurePieces (text);
        ASSERT_EQ (areas.size(), letters.size()) << text;

        for (size_t i = 0; i < areas.size(); ++i)
            EXPECT_NEAR (areas[i], measurePieces (letters[i]).front(), 5) << text << i;
    }
}

TEST (Lettering, JoinsLettersIntoOnePieceAndKeepsTheirHoles)
{
    // Two joined groups and the dot of one letter; the letters by themselves are six pieces.
    for (const float spacing : { 0.0f, 0.3f })
        EXPECT_EQ (measurePieces ("مرحبا", spacing).size(), 3) << spacing;

    EXPECT_GT (layOut ("שלום", "DejaVu Sans", 0.3f).outline.getBounds().getWidth(),
               layOut ("שלום").outline.getBounds().getWidth() + 190);

    const auto finalMem = layOut ("ם").outline; // a square ring
    EXPECT_FALSE (finalMem.contains (500, 150));
    EXPECT_TRUE (finalMem.contains (finalMem.getBounds().getX() + 5, 150));
}

TEST (Lettering, PutsAccentsOnTheirLetter)
{
    const auto composed = layOut ("\u00c5ngstr\u00f6m").outline.getBounds();
    const auto apart = layOut ("A\u030angstro\u0308m").outline.getBounds();
    EXPECT_NEAR (apart.getWidth(), composed.getWidth(), 0.1);
    EXPECT_NEAR (apart.getHeight(), composed.getHeight(), 0.1);
}

/** Most fonts of today tell the gaps between pairs of letters in a table that only shaping reads. */
TEST (Lettering, IsKernedWhateverStandsBesideIt)
{
    const auto widthOf = [] (const char* text) { return layOut (text, "Quicksand").outline.getBounds().getWidth(); };
    const auto kerned = widthOf ("AVAVAV");
    EXPECT_LT (kerned, 0.96f * widthOf ("AAAVVV"));
    EXPECT_NEAR (widthOf ("AVAVAV\nש"), kerned, 0.01);
}

TEST (Lettering, PullsLettersApartThatShareAGlyph)
{
    EXPECT_EQ (measurePieces ("fi").size(), 2); // the joined letters and the dot
    EXPECT_EQ (measurePieces ("fi", 0.1f).size(), 3);
}

TEST (Lettering, TakesWhatAFontLacksFromAnother)
{
    // DejaVu Serif has no Hebrew, and would show the same box for both.
    const auto alef = layOut ("א", "DejaVu Serif"), bet = layOut ("ב", "DejaVu Serif");
    EXPECT_NE (alef.outline.getBounds(), bet.outline.getBounds());
    EXPECT_EQ (alef.describeMissingLetters(), "");
}

TEST (Lettering, LeavesOutWhatNoFontHasAndNamesIt)
{
    const auto design = layOut ("H\u0378H\u0378\n\u0379"); // never assigned to a letter
    EXPECT_NEAR (design.outline.getBounds().getWidth(), layOut ("HH").outline.getBounds().getWidth(), 0.1);
    EXPECT_NEAR (design.outline.getBounds().getHeight(), layOut ("HH").outline.getBounds().getHeight(), 0.1);
    EXPECT_TRUE (design.describeMissingLetters().contains ("(U+0378), \u0379 (U+0379)."))
        << design.describeMissingLetters();
}
