#include "studio/vectorpanel/SelectionToolIcons.h"

namespace
{
/** Draws on a grid of 32 units. */
struct IconPen
{
    Graphics& g;
    Colour ink, gap;

    void line (float x1, float y1, float x2, float y2, float thickness)
    {
        Path path;
        path.startNewSubPath (x1, y1);
        path.lineTo (x2, y2);
        g.setColour (ink);
        g.strokePath (path, { thickness, PathStrokeType::curved, PathStrokeType::rounded });
    }

    void spark (float x, float y, float size)
    {
        constexpr float waist = 0.22f;
        Path path;
        path.startNewSubPath (x, y - size);

        for (int i = 0; i < 4; ++i)
        {
            const auto corner = MathConstants<float>::halfPi * (float) i;
            const auto waistPoint = Point<float> (x, y).getPointOnCircumference (
                size * waist * MathConstants<float>::sqrt2, corner + MathConstants<float>::pi / 4);
            path.lineTo (waistPoint);
            path.lineTo (Point<float> (x, y).getPointOnCircumference (size, corner + MathConstants<float>::halfPi));
        }

        path.closeSubPath();
        g.setColour (ink);
        g.fillPath (path);
    }

    void dashedSquare()
    {
        const float dashes[] { 3.0f, 2.5f };
        Path square, dashed;
        square.addRectangle (6, 7, 19, 19);
        PathStrokeType (1.8f).createDashedStroke (dashed, square, dashes, 2);
        g.setColour (ink);
        g.fillPath (dashed);
    }

    void brushHead()
    {
        Path head;
        head.addQuadrilateral (14, 14, 20, 8, 24, 12, 18, 18);
        g.setColour (ink);
        g.fillPath (head);
    }

    void badge (bool plus)
    {
        g.setColour (ink);
        g.fillEllipse (19, 19, 11, 11);
        std::swap (ink, gap);
        line (21.5f, 24.5f, 27.5f, 24.5f, 1.6f);

        if (plus)
            line (24.5f, 21.5f, 24.5f, 27.5f, 1.6f);

        std::swap (ink, gap);
    }
};
} // namespace

Image makeToolIcon (SelectionTool tool, bool highlighted)
{
    const Colour accent (0xff51c4d4);
    Image icon (Image::ARGB, 64, 64, true);
    Graphics g (icon);
    g.addTransform (AffineTransform::scale (2));

    if (highlighted)
    {
        g.setColour (accent.withAlpha (0.18f));
        g.fillRoundedRectangle (0, 0, 32, 32, 4);
    }

    IconPen pen { g, highlighted ? accent : Colours::white, Colour (highlighted ? 0xff303c3e : 0xff353535) };

    if (tool == SelectionTool::smartSelect)
    {
        pen.dashedSquare();
        pen.spark (25, 7, 6);
        return icon;
    }

    if (isHintBrush (tool))
    {
        pen.line (7, 25, 18, 14, 2.6f);
        pen.spark (21, 8, 5);
        pen.spark (11, 9, 3);
        pen.spark (27, 15, 3);
    }
    else
    {
        pen.line (7, 25, 15, 17, 3);
        pen.brushHead();
    }

    pen.badge (tool == SelectionTool::smartKeep || tool == SelectionTool::restoreBrush);
    return icon;
}
