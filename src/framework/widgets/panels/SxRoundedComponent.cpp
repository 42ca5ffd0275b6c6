#include "framework/widgets/panels/SxRoundedComponent.h"

static constexpr float cornerSize = 10.0f;

SxRoundedComponent::SxRoundedComponent (const String& name, float size, bool withHeader, bool roundTopCornersOnly,
                                        bool withDropShadow, bool withFooter)
    : SxComponent (name)
    , sizeValue ((int) size)
    , header (withHeader)
    , topCornersOnly (roundTopCornersOnly)
    , footer (withFooter)
    , dropShadow (withDropShadow)
{
    SxRoundedComponent::rebuildShapes();
}

SxRoundedComponent::~SxRoundedComponent() { deleteAllChildren(); }

void SxRoundedComponent::resized() { rebuildShapes(); }

void SxRoundedComponent::rebuildShapes()
{
    repaint();

    for (auto* path : { &bodyPath, &headerPath, &footerPath })
        path->clear();

    const auto margin = dropShadow ? 30.0f : 2.0f;
    const auto body = Rectangle<float> (margin, margin, jmax (0.0f, (float) getWidth() - 2 * margin),
                                        jmax (0.0f, (float) getHeight() - 2 * margin));
    const auto corner = jmin (cornerSize, body.getWidth() / 2, body.getHeight() / 2);

    if (squareBody)
        bodyPath.addRectangle (body);
    else
        bodyPath.addRoundedRectangle (body.getX(), body.getY(), body.getWidth(), body.getHeight(), corner, corner, true,
                                      true, ! topCornersOnly, ! topCornersOnly);

    const auto band = body.withHeight (jmin (25.0f, body.getHeight()));
    headerPath.addRoundedRectangle (band.getX(), band.getY(), band.getWidth(), band.getHeight(), corner, corner, true,
                                    true, false, false);

    footerPath.addRectangle (25.0f, (float) (getHeight() - 30 - footerHeight), (float) jmax (0, getWidth() - 50),
                             (float) footerHeight);

    if (dropShadow && ! getLocalBounds().isEmpty() && shadowImage.isNull())
    {
        shadowImage = Image (Image::ARGB, getWidth(), getHeight(), true);
        Graphics g (shadowImage);
        DropShadow (Colours::black, 25, {}).drawForPath (g, bodyPath);
    }
}

void SxRoundedComponent::paint (Graphics& g)
{
    if (dropShadow && shadowImage.isValid())
        g.drawImage (shadowImage, getLocalBounds().toFloat());

    g.setColour (Colour (0xFF353535));
    g.fillPath (bodyPath);

    if (footer)
    {
        g.reduceClipRegion (bodyPath);
        g.setColour (Colour (0xFF3D3D3D));
        g.fillPath (footerPath);
    }

    if (header)
    {
        g.setColour (Colour (0xFF4D4D4D));
        g.fillPath (headerPath);
    }

    g.setColour (Colour (0xCCFFFFFF));
    g.strokePath (bodyPath, PathStrokeType (outlineThickness));
}
