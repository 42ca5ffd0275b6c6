#include "AppIcon.h"
#include "InterfacePictures.h"

namespace
{
// A ridge of hills across the whole width, as the upper edge of one sheet.
Path ridge (float size, std::initializer_list<Point<float>> crests)
{
    Path path;
    path.startNewSubPath (0, size);
    auto last = *crests.begin();
    path.lineTo (0, last.y * size);

    for (auto crest : crests)
    {
        const auto middle = (last.x + crest.x) / 2 * size;
        path.cubicTo (middle, last.y * size, middle, crest.y * size, crest.x * size, crest.y * size);
        last = crest;
    }

    path.lineTo (size, size);
    path.closeSubPath();
    return path;
}

void addPine (Path& path, float x, float foot, float height)
{
    for (int i = 0; i < 3; ++i)
    {
        const auto top = foot - height * (1 - 0.24f * (float) i), low = foot - height * (0.5f - 0.22f * (float) i);
        const auto half = height * (0.16f + 0.07f * (float) i);
        path.addTriangle (x, top, x - half, low, x + half, low);
    }

    path.addRectangle (x - height * 0.04f, foot - height * 0.1f, height * 0.08f, height * 0.3f);
}
}

Image drawAppIcon (int pixels)
{
    auto image = newPicture (pixels, pixels);
    Graphics g (image);
    const auto size = (float) pixels;
    const auto tile = Rectangle<float> (size, size).reduced (size * 0.04f);

    Path outline;
    outline.addRoundedRectangle (tile, size * 0.2f);
    g.setGradientFill (
        ColourGradient::vertical (Colour (0xff5a3a22), tile.getY(), Colour (0xff3a2414), tile.getBottom()));
    g.fillPath (outline);

    Path window;
    window.addEllipse (tile.reduced (size * 0.09f));
    const Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (window);
    g.setGradientFill (ColourGradient (Colour (0xfffff3d0), size * 0.5f, size * 0.36f, Colour (0xfff0a24a), size * 0.5f,
                                       size * 0.95f, true));
    g.fillAll();
    g.setColour (Colour (0xfffffbea));
    g.fillEllipse (Rectangle<float> (size * 0.2f, size * 0.2f).withCentre ({ size * 0.62f, size * 0.34f }));

    auto front = ridge (size, { { 0, 0.74f }, { 0.3f, 0.7f }, { 0.6f, 0.82f }, { 1, 0.72f } });
    addPine (front, size * 0.27f, size * 0.73f, size * 0.3f);
    addPine (front, size * 0.4f, size * 0.78f, size * 0.2f);

    const std::pair<Path, Colour> sheets[] = {
        { ridge (size, { { 0, 0.5f }, { 0.28f, 0.38f }, { 0.55f, 0.54f }, { 0.8f, 0.44f }, { 1, 0.52f } }),
          Colour (0xffdfa467) },
        { ridge (size, { { 0, 0.62f }, { 0.22f, 0.58f }, { 0.52f, 0.66f }, { 0.78f, 0.54f }, { 1, 0.6f } }),
          Colour (0xffb87840) },
        { front, Colour (0xff7a4a26) }
    };

    // Each sheet throws its shadow on the one behind it.
    for (auto& [sheet, colour] : sheets)
    {
        DropShadow (Colours::black.withAlpha (0.5f), pixels / 28, { 0, -pixels / 90 }).drawForPath (g, sheet);
        g.setColour (colour);
        g.fillPath (sheet);
    }

    g.setColour (Colour (0x60000000));
    g.strokePath (window, PathStrokeType (size * 0.03f));
    return image;
}
