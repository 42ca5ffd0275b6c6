#include "studio/sheets/SheetPicture.h"

#include "framework/core/CheckedImage.h"
#include "framework/image/PixelArea.h"

bool SheetPicture::Source::operator== (const Source& other) const
{
    return area == other.area && placement == other.placement && colour == other.colour && material == other.material
           && outline == other.outline && engraving == other.engraving;
}

const SxRef<SxImageRgbaBytes>& SheetPicture::update (const Source& newSource,
                                                     const std::function<void (Graphics&)>& draw)
{
    if (! valid || picture == nullptr || ! (source == newSource))
    {
        const auto drawing =
            createCheckedImage (Image::ARGB, newSource.area.getWidth(), newSource.area.getHeight(), true);

        {
            Graphics g (drawing);
            g.setImageResamplingQuality (Graphics::highResamplingQuality);
            draw (g);
        }

        picture = makeRef<SxImageRgbaBytes> (drawing);
        source = newSource;
        valid = true;
    }

    return picture;
}

/** The pixel's own alpha and the source's add up as for sheets of glass; colours are mixed by their part in that. */
static inline SxRgbaPixel laidOver (SxRgbaPixel below, int alpha, SxRgbaPixel above)
{
    const int covered = (255 - alpha) * below.alpha + 128;
    const int rest = (covered + (covered >> 8)) >> 8;
    const int sum = alpha + rest;
    const auto mix = [=] (int top, int bottom) { return (uint8) ((rest * bottom + alpha * top) / sum); };
    return { (uint8) sum, mix (above.red, below.red), mix (above.green, below.green), mix (above.blue, below.blue) };
}

/** The bits that four pixels have in common, or that any of them has. */
template <class Operation>
static SxRgbaPixel combined (const SxRgbaPixel* four, Operation operation)
{
    std::array<uint64, 2> pairs;
    std::memcpy (pairs.data(), four, sizeof (pairs));
    const auto both = operation (pairs[0], pairs[1]);
    const auto all = operation ((uint32) both, (uint32) (both >> 32));
    SxRgbaPixel result;
    std::memcpy (static_cast<void*> (&result), &all, sizeof (result));
    return result;
}

void compositeImageOver (SxImageRgbaBytes& target, const SxRect& clip, const SxImageRgbaBytes& source,
                         Point<int> position, float opacity)
{
    const auto visible = PixelArea::of (&clip, target.width, target.height);
    const PixelArea area { jmax (visible.left, position.x), jmax (visible.top, position.y),
                           jmin (visible.right, position.x + source.width - 1),
                           jmin (visible.bottom, position.y + source.height - 1) };

    std::array<uint8, 256> alphas;

    for (int i = 0; i < 256; ++i)
        alphas[(size_t) i] = (uint8) std::lrint ((float) i * jlimit (0.0f, 1.0f, opacity));

    const auto layPixel = [&] (SxRgbaPixel& below, const SxRgbaPixel& above)
    {
        if (const int alpha = alphas[above.alpha]; alpha == 255)
            below = above;
        else if (alpha != 0)
            below = laidOver (below, alpha, above);
    };

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    auto* below = target.getRowPointer (y) + area.left;
                    const auto* above = source.getRowPointer (y - position.y) + area.left - position.x;
                    const int width = area.getWidth();
                    int i = 0;

                    // Most of a sheet is nothing or solid.
                    for (; i + 4 <= width; i += 4)
                    {
                        if (combined (above + i, std::bit_or<>()).alpha == 0)
                            continue;

                        if (alphas[255] == 255 && combined (above + i, std::bit_and<>()).alpha == 255)
                            std::memcpy (static_cast<void*> (below + i), above + i, 4 * sizeof (SxRgbaPixel));
                        else
                            for (int j = i; j < i + 4; ++j)
                                layPixel (below[j], above[j]);
                    }

                    for (; i < width; ++i)
                        layPixel (below[i], above[i]);
                });
}
