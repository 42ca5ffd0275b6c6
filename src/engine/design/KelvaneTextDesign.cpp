#include "engine/design/KelvaneTextDesign.h"

#include "engine/design/ShapedLine.h"

namespace
{
/** More than any field takes. Each change of script or direction costs half a millisecond. */
constexpr int mostLetters = 2000;
} // namespace

Font KelvaneTextDesign::getFont() const
{
    return Font (fontName, letterHeight, style).withExtraKerningFactor (letterSpacing);
}

void KelvaneTextDesign::buildTextPath()
{
    const auto font = getFont();
    std::vector<ShapedLine> lines;
    float blockWidth = 0;

    for (auto& line : StringArray::fromLines (text.substring (0, mostLetters)))
    {
        lines.push_back (shapeLine (line, font));
        blockWidth = jmax (blockWidth, lines.back().width);
    }

    const auto indent = alignment == 0 ? 0.0f : alignment == 2 ? 1.0f : 0.5f;
    outline.clear();

    for (size_t i = 0; i < lines.size(); ++i)
        outline.addPath (lines[i].outline,
                         AffineTransform::translation ((blockWidth - lines[i].width) * indent,
                                                       (float) textSheet.lineSpacing * (letterHeight * (float) i)));

    const auto bounds = outline.getBounds();
    outline.applyTransform (
        AffineTransform::translation (frameWidth * 0.5f - (bounds.getX() + bounds.getWidth() * 0.5f),
                                      frameHeight * 0.5f - (bounds.getY() + bounds.getHeight() * 0.5f)));
}

String KelvaneTextDesign::describeMissingLetters() const
{
    constexpr int mostNamed = 6;
    std::set<juce_wchar> missing;

    if (text.length() > mostLetters)
        return "Only the first " + String (mostLetters) + " characters are cut.";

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
