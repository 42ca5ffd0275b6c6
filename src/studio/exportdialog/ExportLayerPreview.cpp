#include "studio/exportdialog/ExportLayerPreview.h"

ExportLayerPreview::ExportLayerPreview()
    : Component ("svgExportLayerPreview")
{
    setOpaque (true);
}

void ExportLayerPreview::show (Content newContent)
{
    content = std::move (newContent);
    repaint();
}

void ExportLayerPreview::paint (Graphics& g)
{
    g.fillAll (Colour (0xff292929));

    if (content.message.isNotEmpty())
    {
        g.setColour (Colours::white);
        g.setFont (12.0f);
        g.drawFittedText (content.message, getLocalBounds().reduced (16), Justification::centred, 3, 0.7f);
        return;
    }

    const Colour ground (0xff333333);
    const auto margin = (float) content.marginMM;
    const auto width = (float) content.pageWidthMM + 2 * margin, height = (float) content.pageHeightMM + 2 * margin;
    const auto free = getLocalBounds().toFloat().reduced (12);
    const auto scale = jmax (0.0f, jmin (free.getWidth() / width, free.getHeight() / height));
    const auto area = Rectangle<float> (width * scale, height * scale).withCentre (free.getCentre());
    const auto toView = AffineTransform::translation (margin, margin).scaled (scale).translated (area.getPosition());

    g.setColour (ground);
    g.fillRect (area);
    g.setImageResamplingQuality (Graphics::highResamplingQuality);

    const auto fill = content.fill.transformed (toView);
    g.setFillType (fill);
    g.fillPath (content.outline, toView);

    if (! content.boxRing.isEmpty())
    {
        auto pageShape = content.pageShape;
        pageShape.applyTransform (toView);
        g.fillPath (content.boxRing, toView);
        g.strokePath (pageShape, PathStrokeType (1.0f));
    }

    if (! content.engraving.isEmpty())
    {
        const Graphics::ScopedSaveState saved (g);
        g.reduceClipRegion (content.outline, toView);
        g.setColour (Colour (0xff808080));
        g.fillPath (content.engraving, toView);
    }

    g.setColour (ground);
    g.fillPath (content.cutouts, toView);
    g.setColour (Colour (0xff646464));
    g.drawRect (area.expanded (0.5f), 1.0f);
}
