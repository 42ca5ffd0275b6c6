#include "engine/design/KelvaneTextDesign.h"

namespace
{
constexpr int letterHeight = 220;
constexpr float frameWidth = 1000.0f, frameHeight = 300.0f;
} // namespace

void KelvaneTextDesign::buildTextPath()
{
    Font font (fontName, (float) letterHeight, style);
    font.setExtraKerningFactor (letterSpacing);

    const auto lines = StringArray::fromLines (text);
    std::vector<float> widths;

    for (auto& line : lines)
        widths.push_back (font.getStringWidthFloat (line));

    const auto blockWidth = widths.empty() ? 0.0f : *std::max_element (widths.begin(), widths.end());
    const auto indent = alignment == 0 ? 0.0f : alignment == 2 ? 1.0f : 0.5f;
    GlyphArrangement glyphs;

    for (int i = 0; i < lines.size(); ++i)
        glyphs.addLineOfText (font, lines[i], (blockWidth - widths[(size_t) i]) * indent,
                              font.getAscent() + (float) textSheet.lineSpacing * (float) (letterHeight * i));

    outline.clear();
    glyphs.createPath (outline);

    const auto bounds = outline.getBounds();
    outline.applyTransform (
        AffineTransform::translation (frameWidth * 0.5f - (bounds.getX() + bounds.getWidth() * 0.5f),
                                      frameHeight * 0.5f - (bounds.getY() + bounds.getHeight() * 0.5f)));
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
