#include "studio/laserdialog/LaserPreview.h"

namespace
{
constexpr int margin = 22, gridCells = 10;
constexpr float dimmed = 0.35f;
const Colour gray (0xff888888), cutColour (0xff00baca);

void drawBed (Graphics& g, Rectangle<float> bed)
{
    g.setColour (Colour (0xff333333));
    g.fillRect (bed);
    g.setColour (Colour (0xff454545));

    for (int i = 1; i < gridCells; ++i)
    {
        const auto crossing = bed.getRelativePoint ((float) i / gridCells, (float) i / gridCells).roundToInt();
        g.drawVerticalLine (crossing.x, bed.getY(), bed.getBottom());
        g.drawHorizontalLine (crossing.y, bed.getX(), bed.getRight());
    }

    g.setColour (gray);
    g.drawRect (bed, 1.0f);
}

void drawDashedBox (Graphics& g, Rectangle<float> box)
{
    constexpr float dashes[] = { 4, 4 };
    Path solid, dashed;
    solid.addRectangle (box);
    PathStrokeType (1.0f).createDashedStroke (dashed, solid, dashes, 2);
    g.setColour (Colours::white);
    g.fillPath (dashed);
}

/** The width is in pixels, whatever the transform. */
void strokeInView (Graphics& g, Path path, const AffineTransform& toView, float width)
{
    path.applyTransform (toView);
    g.strokePath (path, PathStrokeType (width));
}
}

LaserPreview::LaserPreview()
    : Component ("laserPreview")
{
    setOpaque (true);

    // The progress bar above it moves many times a second, and a sheet can have thousands of contours.
    setBufferedToImage (true);
}

void LaserPreview::paint (Graphics& g)
{
    g.fillAll (Colour (0xff292929));

    const auto area = getLocalBounds().reduced (margin).toDouble();
    const auto pixelsPerMM =
        jmin (area.getWidth() / jmax (outputWidth, bedWidth), area.getHeight() / jmax (outputHeight, bedHeight));

    if (pixelsPerMM > 0)
    {
        const auto centred = [&] (double width, double height)
        { return area.withSizeKeepingCentre (width * pixelsPerMM, height * pixelsPerMM); };

        const auto bed = centred (bedWidth, bedHeight);
        const auto toView = AffineTransform::scale ((float) pixelsPerMM)
                                .translated (centred (outputWidth, outputHeight).getPosition().toFloat());
        drawBed (g, bed.toFloat());
        drawSheet (g, toView);

        if (! frame.isEmpty() && ! updating)
            drawDashedBox (g, (frame * pixelsPerMM + bed.getPosition()).toFloat());

        g.setColour ((cutEnabled ? cutColour : gray).withAlpha (isCurrent() ? 1.0f : dimmed));
        strokeInView (g, outline, toView, 1.2f);
    }

    drawNotice (g);
}

void LaserPreview::drawSheet (Graphics& g, const AffineTransform& toView) const
{
    const Graphics::ScopedSaveState saved (g);
    auto fill = material.transformed (toView);
    fill.setOpacity (fill.getOpacity() * (isCurrent() ? 1.0f : dimmed));
    g.setImageResamplingQuality (Graphics::highResamplingQuality);
    g.setFillType (fill);
    g.fillPath (outline, toView);

    g.reduceClipRegion (outline, toView);

    for (auto& overlay : overlays)
    {
        const Colour colour (overlay.highlighted ? 0xffffd279 : 0xfff2ad62);
        g.setColour (! overlay.filled ? colour : colour.withAlpha (isCurrent() ? 0.65f : 0.2f));

        if (overlay.filled)
            g.fillPath (overlay.path, toView);
        else
            strokeInView (g, overlay.path, toView, overlay.highlighted ? 1.7f : 1.1f);
    }
}

void LaserPreview::drawNotice (Graphics& g) const
{
    g.setColour (Colours::white);
    g.setFont (12.0f);

    if (updating)
        g.drawText ("Updating sheet...", getLocalBounds().reduced (8), Justification::centred, true);
    else if (outline.isEmpty())
        g.drawFittedText ("Select a Design sheet to prepare a laser job.", getLocalBounds().reduced (16),
                          Justification::centred, 3, 0.7f);
}
