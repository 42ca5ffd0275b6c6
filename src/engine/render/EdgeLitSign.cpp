#include "engine/render/KelvaneAssemblyRender.h"
#include "engine/render/basics/Camera.h"
#include "engine/render/basics/Develop.h"
#include "engine/render/basics/TableTexture.h"
#include "engine/render/geometry/ShownPieces.h"

namespace KelvaneAssemblyRender
{
namespace
{
// Each panel stands this much to the right of the one before it and above it, in millimetres.
constexpr double panelShiftX = 0.84, panelShiftY = 2.45;
constexpr double baseTexelsPerMm = 2000.0 / 273;

/** Paints a sign without casting rays: the panels' light is drawn flat and blurred into a glow. Lengths are pixels. */
class SignPainter
{
public:
    SignPainter (const KelvaneEdgeLitSign& signToPaint, int pictureWidth, const Workers& threads)
        : sign (signToPaint)
        , workers (threads)
        , width (pictureWidth)
        , height (roundToInt (pictureWidth / 1.5))
        , artMM (sign.artwork.getBounds().toDouble())
        , led (toLinear (sign.ledColour))
        , textured (sign.baseWidthMM > 0 && sign.baseHeightMM > 0)
        , baseTexture (textured ? sign.baseTexture : Image(), { 0.55, 0.4, 0.26 })
    {
        const auto baseWidthMM = textured ? sign.baseWidthMM : 0.86 * artMM.getWidth();
        const auto baseHeightMM = textured ? sign.baseHeightMM : jlimit (16.0, 40.0, 0.16 * artMM.getHeight());
        const auto allHeightMM =
            artMM.getHeight() + baseHeightMM + panelShiftY * (double) (sign.sheetOutlines.size() - 1);

        scale = jmin (0.62 * width / jmax (baseWidthMM, artMM.getWidth()), 0.64 * height / allHeightMM);
        floorY = 0.8 * height;
        baseTop = floorY - scale * baseHeightMM;
        centreX = width / 2.0;
        baseHalfWidth = scale * baseWidthMM / 2;
    }

    Image paint() const
    {
        RenderBuffer picture (width, height);

        for (size_t i = 0; i < sign.sheetOutlines.size(); ++i)
            addPanel (picture, sign.sheetOutlines[i], (int) (sign.sheetOutlines.size() - 1 - i));

        const auto nearGlow = blurred (picture, jmax (1, roundToInt (0.004 * width)), workers);
        const auto wideGlow = blurred (picture, jmax (1, roundToInt (0.03 * width)), workers);
        picture.fill (workers, [&] (const PixelRun& run) { shadeEdgeLitRow (run, nearGlow, wideGlow); });
        return develop (picture, 1.0, workers);
    }

private:
    /** The engraving shines strongly and the panel's edge weakly, both fading away from the base. */
    void addPanel (RenderBuffer& light, const Path& engraving, int stepsBack) const
    {
        const auto panelScale = (1 - 0.012 * stepsBack) * scale;
        const auto toPicture = AffineTransform::translation ((float) -artMM.getCentreX(), (float) -artMM.getBottom())
                                   .scaled ((float) panelScale)
                                   .translated ((float) (centreX + panelShiftX * stepsBack * scale),
                                                (float) (baseTop - panelShiftY * stepsBack * scale));
        const auto engraved = rasterisePathCoverage (width, height, engraving, toPicture);
        const auto edge =
            rasterisePathCoverage (width, height, sign.artwork, toPicture, (float) jmax (0.45 * scale, 1.2));
        const auto brightness = std::pow (0.8, stepsBack) * 1.1;

        const auto addRun = [&] (const PixelRun& run)
        {
            const auto y = run.row;
            const auto up = clamp01 ((baseTop - y) / (artMM.getHeight() * panelScale));

            for (int x = run.begin; x < run.end; ++x)
            {
                const auto inEngraving = engraved.at (x, y) / 255.0, inEdge = edge.at (x, y) / 255.0;

                if (inEngraving > 0 || inEdge > 0)
                {
                    const auto frosting = 0.82 + 0.36 * valueNoise (0.9 * x, 0.9 * y);
                    const auto glow = (1.12 - 0.4 * up) * inEngraving * frosting + (0.22 - 0.12 * up) * inEdge;
                    run.pixels[x] = run.pixels[x].get() + led * (glow * brightness);
                }
            }
        };

        light.fill (workers, addRun);
    }

    void shadeEdgeLitRow (const PixelRun& run, const RenderBuffer& nearGlow, const RenderBuffer& wideGlow) const
    {
        const auto y = run.row;

        for (int x = run.begin; x < run.end; ++x)
        {
            const bool onBase = y >= baseTop && std::abs (x - centreX) <= baseHalfWidth;
            const auto behind = y >= floorY ? tableColour (x, y, nearGlow)
                                : onBase    ? baseColour (x, y)
                                            : roomColour (x, y);
            run.pixels[x] = run.pixels[x].get() + behind + nearGlow.at (x, y) * 0.35 + wideGlow.at (x, y) * 0.18;
        }
    }

    double fallOffSideways (int x, double rate) const
    {
        return std::exp (-rate * square ((x - centreX) / baseHalfWidth));
    }

    Rgb roomColour (int x, int y) const
    {
        return led * (0.02 * fallOffSideways (x, 0.35)) + Rgb { 0.01, 0.0095, 0.011 } * (1 + 0.6 * y / floorY);
    }

    Rgb tableColour (int x, int y, const RenderBuffer& nearGlow) const
    {
        const auto towardsViewer = (y - floorY) / (height - floorY);
        auto colour = led * (0.1 * fallOffSideways (x, 0.6) * std::exp (-3 * towardsViewer))
                      + Rgb { 0.016, 0.011, 0.008 } * (0.85 + 0.3 * valueNoise (0.004 * x, 0.25 * y));

        if (const auto mirrored = (int) (2 * floorY - y); mirrored >= 0 && mirrored < baseTop)
            colour += nearGlow.at (x, mirrored) * (0.1 * std::exp (-2.5 * towardsViewer));

        return colour;
    }

    Rgb baseColour (int x, int y) const
    {
        const auto belowTop = y - baseTop, down = belowTop / (floorY - baseTop);

        if (textured)
        {
            const auto wood = baseTexture.sampleWrapped (200 + baseTexelsPerMm * belowTop / scale,
                                                         100 + baseTexelsPerMm * (x - centreX + baseHalfWidth) / scale);
            return (led * (0.22 * std::exp (-2.2 * down)) + Rgb { 0.035, 0.032, 0.03 }) * wood
                   * (down < 0.12 ? 0.7 : 1);
        }

        const bool inSlot =
            std::abs (x - centreX) <= 0.35 * artMM.getWidth() * scale && belowTop < jmax (0.6 * scale, 2.0);
        return led * (0.05 * std::exp (-9 * down) + (inSlot ? 1.2 : 0)) + Rgb { 0.008, 0.008, 0.009 }
               + Rgb { 0.02, 0.02, 0.022 } * std::exp (-40 * down);
    }

    const KelvaneEdgeLitSign& sign;
    const Workers workers;
    const int width, height;
    const Rectangle<double> artMM;
    const Rgb led;
    const bool textured;
    const TableTexture baseTexture;
    double scale; // pixels per millimetre
    double floorY, baseTop, centreX, baseHalfWidth;
};
}

Image renderEdgeLitSign (const KelvaneEdgeLitSign& sign, int width, const CancelCallback& cancelled)
{
    if (sign.sheetOutlines.empty() || ! isUsableOutline (sign.artwork) || sign.artwork.getBounds().isEmpty())
        return {};

    return SignPainter (sign, Camera::limitedSize (width), { cancelled }).paint();
}
}
