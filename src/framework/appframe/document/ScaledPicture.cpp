#include "framework/appframe/document/ScaledPicture.h"

#include "framework/core/CheckedImage.h"

void ScaledPicture::invalidate (Rectangle<int> area)
{
    valid.subtract ((area.toFloat() * pixelScale).getSmallestIntegerContainer());
}

void ScaledPicture::paint (Graphics& g, const Image& picture, Rectangle<int> place, Rectangle<int> view)
{
    const auto scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    const auto toPixels = [=] (Rectangle<int> area) { return (area.toFloat() * scale).getSmallestIntegerContainer(); };
    const auto wanted = toPixels (g.getClipBounds().getIntersection (place).getIntersection (view));

    if (wanted.isEmpty())
        return;

    if (std::exchange (shownPlace, place) != place || scale != pixelScale || view != shownView)
        valid.clear();

    pixelScale = scale;
    shownView = view;

    if (scaled.getBounds() != toPixels (view))
        scaled = createCheckedImage (Image::ARGB, toPixels (view).getWidth(), toPixels (view).getHeight(), false);

    RectangleList<int> missing (wanted);
    missing.subtract (valid);

    if (! missing.isEmpty())
    {
        for (auto& area : missing)
            scaled.clear (area);

        Graphics pixels (scaled);
        pixels.reduceClipRegion (missing);
        pixels.setImageResamplingQuality (Graphics::mediumResamplingQuality);
        pixels.drawImage (picture, place.toFloat() * scale, RectanglePlacement::stretchToFit);
        valid.add (wanted);
    }

    g.drawImageTransformed (scaled.getClippedImage (wanted),
                            AffineTransform::translation (wanted.getPosition().toFloat()).scaled (1 / scale));
}
