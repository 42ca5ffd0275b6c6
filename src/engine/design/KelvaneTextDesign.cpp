#include "engine/design/KelvaneTextDesign.h"

#include "engine/design/ShapedLine.h"

namespace
{
/** More than any field takes. Each change of script or direction costs half a millisecond. */
constexpr int mostShapedLetters = 2000;
} // namespace

Font KelvaneTextDesign::getFont() const
{
    return Font (fontName, letterHeight, style).withExtraKerningFactor (letterSpacing);
}

void KelvaneTextDesign::buildTextPath()
{
    const auto font = getFont();
    const bool plain = isPlain();
    const auto lines = StringArray::fromLines (plain ? text : text.substring (0, mostShapedLetters));
    std::vector<ShapedLine> shaped;
    std::vector<float> widths;

    for (auto& line : lines)
    {
        if (! plain)
            shaped.push_back (shapeLine (line, font));

        widths.push_back (plain ? font.getStringWidthFloat (line) : shaped.back().width);
    }

    const auto blockWidth = widths.empty() ? 0.0f : *std::max_element (widths.begin(), widths.end());
    const auto indent = alignment == 0 ? 0.0f : alignment == 2 ? 1.0f : 0.5f;
    GlyphArrangement glyphs;
    outline.clear();

    for (int i = 0; i < lines.size(); ++i)
    {
        const auto x = (blockWidth - widths[(size_t) i]) * indent;
        const auto y = font.getAscent() + (float) textSheet.lineSpacing * (letterHeight * (float) i);

        if (plain)
            glyphs.addLineOfText (font, lines[i], x, y);
        else
            outline.addPath (shaped[(size_t) i].outline, AffineTransform::translation (x, y));
    }

    glyphs.createPath (outline);

    const auto bounds = outline.getBounds();
    outline.applyTransform (
        AffineTransform::translation (frameWidth * 0.5f - (bounds.getX() + bounds.getWidth() * 0.5f),
                                      frameHeight * 0.5f - (bounds.getY() + bounds.getHeight() * 0.5f)));
}

bool KelvaneTextDesign::isPlain() const
{
    const auto lines = StringArray::fromLines (text);
    return std::all_of (lines.begin(), lines.end(),
                        [font = getFont()] (const String& line) { return isPlainLine (line, font); });
}

String KelvaneTextDesign::describeMissingLetters() const
{
    constexpr int mostNamed = 6;
    std::set<juce_wchar> missing;

    if (isPlain())
        return {};

    if (text.length() > mostShapedLetters)
        return "Only the first " + String (mostShapedLetters) + " characters are cut.";

    for (auto& line : StringArray::fromLines (text))
        missing.merge (shapeLine (line, getFont()).missing);

    StringArray names;

    // The program's own font may lack them too, so each has its number.
    for (auto letter : missing)
        if (names.size() < mostNamed)
            names.add (String::charToString (letter) + " (U+"
                       + String::toHexString ((int) letter).toUpperCase().paddedLeft ('0', 4) + ")");

    if (names.isEmpty())
        return {};

    const auto others = (int) missing.size() - names.size();
    return "Cannot be cut, since no installed font has the outline: " + names.joinIntoString (", ")
           + (others > 0 ? " and " + String (others) + " more" : String()) + ".";
}

AffineTransform KelvaneTextDesign::getFrameToUnitBox()
{
    return AffineTransform::scale (1.0f / frameWidth, 1.0f / frameHeight);
}

Path KelvaneTextDesign::getPlacedTextPath (double sheetWidth, double sheetHeight) const
{
    auto placed = outline;
    placed.applyTransform (getFrameToUnitBox().followedBy (getQuadOnSheet (placement, sheetWidth, sheetHeight)));
    return placed;
}

AffineTransform getQuadOnSheet (SxPlacement placement, double sheetWidth, double sheetHeight)
{
    placement.rescale ({ (float) sheetWidth, (float) sheetHeight }, { 1.0f, 1.0f }, 1);
    placement.updateCorners();

    const auto map = [&placement] (float u, float v)
    {
        SxPoint point (u, v);
        placement.mapFromLocal (point);
        return point;
    };

    const auto origin = map (0, 0), right = map (1, 0), bottom = map (0, 1);
    return AffineTransform::fromTargetPoints (origin.x, origin.y, right.x, right.y, bottom.x, bottom.y);
}
