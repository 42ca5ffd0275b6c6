#include "studio/vectorpanel/SubjectSelection.h"

namespace
{
constexpr size_t longestHistory = 12;
constexpr int longestMaskSide = 2048;

const std::array<PixelARGB, 256>& getVeilColours()
{
    static const auto colours = []
    {
        std::array<PixelARGB, 256> table;

        for (int kept = 0; kept < 256; ++kept)
        {
            const auto alpha = (int) std::nearbyint (0.68 * (255 - kept));
            const auto premultiplied = [alpha] (int value) { return (uint8) ((value * alpha + 127) >> 8); };
            table[(size_t) kept] =
                PixelARGB ((uint8) alpha, premultiplied (239), premultiplied (82), premultiplied (82));
        }

        return table;
    }();

    return colours;
}

float distanceToLine (Line<float> line, Point<float> point)
{
    const auto along = line.getEnd() - line.getStart();
    const auto squaredLength = along.getDotProduct (along);
    const auto position =
        squaredLength > 0 ? jlimit (0.0f, 1.0f, (point - line.getStart()).getDotProduct (along) / squaredLength) : 0.0f;
    return point.getDistanceFrom (line.getStart() + along * position);
}
} // namespace

SubjectSelection::SubjectSelection() { reset(); }

void SubjectSelection::set (const VectorizeSelectionState& state)
{
    current = state;
    updateVeil (current.mask.getBounds());
}

bool SubjectSelection::keepsWholePicture() const
{
    return current.mask.isNull() && ! hasBox() && current.crop == VectorizeSelectionState().crop;
}

void SubjectSelection::reset()
{
    history.assign (1, {});
    position = 0;
    revert();
}

void SubjectSelection::record()
{
    history.resize ((size_t) position + 1);
    history.push_back (current);

    if (history.size() > longestHistory)
        history.erase (history.begin());

    position = (int) history.size() - 1;
}

void SubjectSelection::step (int delta)
{
    if (! canStep (delta))
        return;

    position += delta;
    set (history[(size_t) position]);
}

void SubjectSelection::ensureMask (const Image& picture)
{
    auto& mask = current.mask;

    if (mask.isNull())
    {
        const auto width = picture.getWidth(), height = picture.getHeight();
        const auto scale = jmin (1.0, (double) longestMaskSide / jmax (1, width, height));
        mask = Image (Image::SingleChannel, jmax (1, roundToInt (width * scale)), jmax (1, roundToInt (height * scale)),
                      false);
        mask.clear (mask.getBounds(), Colours::white);
        updateVeil (mask.getBounds());
    }

    mask.duplicateIfShared();
}

Rectangle<int> SubjectSelection::paintLine (Line<float> line, float radius, bool keep)
{
    auto& mask = current.mask;
    const auto area = Rectangle<float> (line.getStart(), line.getEnd())
                          .expanded (radius + 1)
                          .getSmallestIntegerContainer()
                          .getIntersection (mask.getBounds());

    if (area.isEmpty())
        return {};

    const int target = keep ? 255 : 0;
    const auto outerRadius = radius + 0.5f, innerRadius = jmax (radius - 0.5f, 0.0f);
    int left = area.getRight(), right = area.getX(), top = area.getBottom(), bottom = area.getY();

    {
        const Image::BitmapData pixels (mask, area.getX(), area.getY(), area.getWidth(), area.getHeight(),
                                        Image::BitmapData::readWrite);

        for (int y = 0; y < area.getHeight(); ++y)
        {
            auto* row = pixels.getLinePointer (y);

            for (int x = 0; x < area.getWidth(); ++x)
            {
                const int value = row[x];

                if (value == target)
                    continue;

                const auto distance =
                    distanceToLine (line, { (float) (area.getX() + x) + 0.5f, (float) (area.getY() + y) + 0.5f });

                if (distance >= outerRadius)
                    continue;

                const auto cover = distance <= innerRadius ? 1.0f : outerRadius - distance;
                const auto painted = roundToInt ((float) value + (float) (target - value) * cover);

                if (painted == value)
                    continue;

                row[x] = (uint8) painted;
                left = jmin (left, area.getX() + x);
                right = jmax (right, area.getX() + x + 1);
                top = jmin (top, area.getY() + y);
                bottom = area.getY() + y + 1;
            }
        }
    }

    if (right <= left)
        return {};

    const auto changed = Rectangle<int>::leftTopRightBottom (left, top, right, bottom);
    updateVeil (changed);
    return changed;
}

void SubjectSelection::updateVeil (Rectangle<int> area)
{
    const auto& mask = current.mask;

    if (mask.isNull())
    {
        veil = {};
        return;
    }

    if (veil.getBounds() != mask.getBounds())
    {
        veil = Image (Image::ARGB, mask.getWidth(), mask.getHeight(), true);
        area = mask.getBounds();
    }

    if (area.isEmpty())
        return;

    const Image::BitmapData from (mask, area.getX(), area.getY(), area.getWidth(), area.getHeight());
    const Image::BitmapData to (veil, area.getX(), area.getY(), area.getWidth(), area.getHeight(),
                                Image::BitmapData::writeOnly);
    const auto& colours = getVeilColours();

    for (int y = 0; y < area.getHeight(); ++y)
        for (int x = 0; x < area.getWidth(); ++x)
            *reinterpret_cast<PixelARGB*> (to.getPixelPointer (x, y)) = colours[*from.getPixelPointer (x, y)];
}
