#include "framework/image/BlendModes.h"

#include "framework/image/ChannelBlends.h"
#include "framework/image/Compositing.h"
#include "framework/image/StretchedPicture.h"
#include "framework/image/VectorCode.h"

using namespace ChannelBlends;

namespace
{
/** Calls blend (pixel of the destination, of the base, of the source) in the area, on all cores. */
template <class Blend>
void blendArea (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const StretchedPicture& source,
                const PixelArea& area, Blend blend)
{
    if (area.isEmpty())
        return;

    const StretchedPicture below (base);

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    HeapBlock<SxRgbaPixel> baseBuffer, sourceBuffer;
                    blendRows (blend, area.getWidth(), dest.getRowPointer (y) + area.left,
                               below.getRow (area, y, baseBuffer), source.getRow (area, y, sourceBuffer));
                });
}

/** @param mode  what an opaque base and an opaque source make of a channel */
template <class Mode>
void blendImages (Mode mode, SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const StretchedPicture& source,
                  const SxRect* rect = nullptr)
{
    const auto area =
        rect == nullptr || rect->isUnset() ? PixelArea::whole (base.width, base.height) : PixelArea::of (*rect);

    blendArea (dest, base, source, area.within (dest.width, dest.height),
               [mode] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s)
               { d = laidOver (b, mixByByte (s, mapColours (mode, b, s), b.alpha), s.alpha); });
}
}

void blendDarken (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages (darken, dest, base, source);
}

void blendScreen (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages (screen, dest, base, source);
}

void blendColorDodge (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages (dodge, dest, base, source);
}

void blendLinearLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages (linearLight, dest, base, source);
}

void blendColorBurn (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source, float)
{
    blendImages (colourBurn, dest, base, source);
}

void blendHardLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source, float)
{
    blendImages (hardLight, dest, base, source);
}

void blendMultiply (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                    const SxRect* area)
{
    blendImages (multiplyOver256, dest, base, source, area);
}

void blendSoftLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                     const SxRect* area)
{
    blendImages (softLight, dest, base, source, area);
}

void blendOverlay (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                   const SxRect* area)
{
    blendImages (overlay, dest, base, { source, base.width, base.height, dest }, area);
}

void blendLighten (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source, float strength)
{
    const auto lighter = [strength] (uint8 b, uint8 s) { return jmax (b, toByte (s * strength)); };

    blendArea (dest, base, source, PixelArea::whole (dest.width, dest.height),
               [lighter] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s)
               { d = withAlpha (mixByByte (d, mapColours (lighter, b, s), s.alpha), d.alpha); });
}

void blendWithMode (CompositeMode mode, SxImageRgbaBytes& dest, const SxImageRgbaBytes& source)
{
    switch (mode)
    {
        case CompositeMode::normal: compositeOver (dest, source); break;
        case CompositeMode::darken: blendDarken (dest, dest, source); break;
        case CompositeMode::multiply: blendMultiply (dest, dest, source); break;
        case CompositeMode::colorBurn: blendColorBurn (dest, dest, source, 1.0f); break;
        case CompositeMode::lighten: blendLighten (dest, dest, source, 1.0f); break;
        case CompositeMode::screen: blendScreen (dest, dest, source); break;
        case CompositeMode::colorDodge: blendColorDodge (dest, dest, source); break;
        case CompositeMode::overlay: blendOverlay (dest, dest, source); break;
        case CompositeMode::softLight: blendSoftLight (dest, dest, source); break;
        case CompositeMode::hardLight: blendHardLight (dest, dest, source, 1.0f); break;
        case CompositeMode::vividLight: break;
        case CompositeMode::linearLight: blendLinearLight (dest, dest, source); break;
    }
}

void computeDodgePixel (SxRgbaPixel& pixel, SxRgbaPixel a, SxRgbaPixel b)
{
    pixel = mixByByte (pixel, mapColours (dodge, a, b), b.alpha);
}

void computeBurnPixel (SxRgbaPixel& pixel, SxRgbaPixel a, SxRgbaPixel b)
{
    pixel = mixByByte (pixel, mapColours (burn, a, b), b.alpha);
}
