#include "dormant/shading/paper/PaperCreases.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/ResampleMode.h"

namespace
{
constexpr float fullDepth = 7; // the height for a depth of 1
constexpr float wallHeight = 1.45f;
constexpr int costOfNoise = 32;

/** A pixel seen from a segment's first end; across is positive below one that runs to the right. */
struct Place
{
    Place (const SxSegment& line, int x, int y)
        : along ((float) ((x - (double) line.mPt1.x) * line.dirX + (y - (double) line.mPt1.y) * line.dirY))
        , across ((float) ((y - (double) line.mPt1.y) * line.dirX - (x - (double) line.mPt1.x) * line.dirY))
        , beyondEnds (along < 0 ? -along : jmax (0.0f, along - (float) line.length))
        , isBeside (along >= 0 && along < line.length)
    {
    }

    bool isOnFlap() const { return isBeside && across <= 0; }

    const float along, across, beyondEnds;
    const bool isBeside;
};

/** One prepared crease on its sheet. */
struct Crease
{
    PixelArea areaWithin (float reach, const PixelArea& limit) const
    {
        const auto &a = line.mPt1, &b = line.mPt2;
        return { jmax (limit.left, toInt (jmin (a.x, b.x) - reach)), jmax (limit.top, toInt (jmin (a.y, b.y) - reach)),
                 jmin (limit.right, toInt (jmax (a.x, b.x) + reach)),
                 jmin (limit.bottom, toInt (jmax (a.y, b.y) + reach)) };
    }

    /** The frequency is that on a plane of 1024 pixels. */
    float noiseAt (float x, float y, float frequency) const
    {
        return data.noise.sample (x * frequency / sizeScale (plane), y * frequency / sizeScale (plane));
    }

    bool hasPaper() const { return paper != nullptr && paper->getNumPixels() > 0; }

    float paperAt (int x, int y) const
    {
        const auto stretched = [] (int position, int from, int to)
        { return jmin ((float) position * (float) to / (float) from, (float) to - 1); };
        uint8 value;
        paper->sample (value, stretched (x, plane.width, paper->width), stretched (y, plane.height, paper->height),
                       ResampleMode::bilinear);
        return (float) value / 255;
    }

    /** The factor for a wall, at a share of the way from the line to where it ends. */
    float unevenness (const Place& place, float share) const
    {
        if (data.mUneven == 0)
            return 1;

        return wallHeight
               - jmax (1 - share, 0.0f) * noiseAt (place.along, place.across, 0.0075f) * 1.75f * (data.mUneven * 0.4f);
    }

    void addRidge (const PixelArea& limit, float depth, float reach) const
    {
        const float radius = reach * 0.75f, core = 3 * sizeScale (plane) / reach;

        const auto addPixel = [&] (int x, int y)
        {
            const Place place (line, x, y);
            const float distanceSquared = squared (place.beyondEnds) + squared (place.across);

            if (! (distanceSquared < squared (radius)))
                return;

            float distance = std::sqrt (distanceSquared / squared (radius));

            // The very edge is bumpy, and blunt.
            if (distance < core)
            {
                const float share = distance / core, bump = noiseAt ((float) x, (float) y, 0.15f) - 0.5f;
                pixelAt (plane, x, y) -= bump * squared (1 - share) * data.foldSign * data.mBumps * depth / fullDepth;
                distance = (squared (share) * 0.5f + 0.5f) * core;
            }

            if (data.mUneven != 0 && hasPaper() && distance < 1)
                distance *= 1 - toUnit (std::pow (1 - distance, 7.0f) * paperAt (x, y) * data.mUneven);

            float rise = 1 - distance;

            if (data.mUneven != 0)
                rise *= 1 - (noiseAt ((float) x, (float) y, 0.0085f) - 0.5f) * 0.5f * (data.mUneven * 0.25f);

            add (x, y, rise * rise * rise * depth, 1);
        };

        forEachPosition (areaWithin (reach, limit), addPixel, costOfNoise);
    }

    void addStepOrGroove (const PixelArea& limit) const
    {
        // A level or upright line has been tilted by a hundredth of a pixel, and still runs through its pixels.
        constexpr float onTheLine = 0.02f;
        const float rampWidth = std::trunc (data.mWidth);

        const auto addPixel = [&] (int x, int y)
        {
            const Place place (line, x, y);
            const float share =
                std::abs (place.across) < onTheLine ? 0 : jmin (1.0f, std::abs (place.across / rampWidth));
            const float rise = share * share * share * fullDepth;

            if (data.mCreaseType == SxCreaseData::groove)
                add (x, y, rise * wallHeight * data.mDepth, -0.25f);
            else if (place.across < 0)
                add (x, y, rise * unevenness (place, share) * (data.mDepth * 0.5f + 0.5f), -0.25f);
        };

        forEachPosition (areaWithin (rampWidth, limit), addPixel, costOfNoise);
    }

    void add (int x, int y, float height, float shareOfSecond) const
    {
        pixelAt (plane, x, y) += height * data.foldSign;

        if (secondPlane != nullptr && secondPlane->contains (x, y))
            pixelAt (*secondPlane, x, y) += height * data.foldSign * shareOfSecond;
    }

    /** The height of a folded flap, at a share of the way from the line to its far edge. */
    float curlAt (int x, int y, const Place& place, float share) const
    {
        const float z = share - 1;
        float curl = toUnit (z * z * (1 + z + z * z + z * z * z) * 4.5f) * unevenness (place, share);

        if (hasPaper())
            curl +=
                toUnit (std::pow (1 - share, 7.0f) * std::abs (0.5f - paperAt (x, y)) * (data.mUneven + 0.2f)) * 0.1f;

        return curl * (data.mDepth * 0.65f + 0.25f) * fullDepth;
    }

    void fold (SxImageRgbaBytes& picture, const SxImageRgbaBytes& unfolded, SxImageRgbaBytes& overlay,
               float reach) const
    {
        const auto foldPixel = [&] (int x, int y)
        {
            const Place place (line, x, y);

            if (place.isOnFlap())
                pixelAt (picture, x, y) = {};

            if (! place.isBeside || place.across <= 0 || place.across >= reach)
                return;

            const auto fromX = (float) (line.mPt1.x + place.along * line.dirX + place.across * line.dirY);
            const auto fromY = (float) (line.mPt1.y + place.along * line.dirY - place.across * line.dirX);

            if (! unfolded.getBoundsFloat().contains (fromX, fromY))
                return;

            if (overlay.contains (x, y))
                pixelAt (overlay, x, y)
                    .blendOver ({ 255, 255, 0, 0 }, unfolded.sample (fromX, fromY, ResampleMode::bilinear).alpha);

            if (plane.contains (x, y))
                pixelAt (plane, x, y) += curlAt (x, y, place, place.across / reach);
        };

        forEachPosition (areaOf (nullptr, picture), foldPixel, costOfNoise);
    }

    const SxSegment& line;
    const SxCreaseData& data;
    SxFloatPlane& plane;
    SxFloatPlane* secondPlane;
    const SxImageAlphaByte* paper;
};

float shareOfLongerSide (const SxFloatPlane& plane, float share)
{
    return std::trunc ((float) jmax (plane.width, plane.height) * share);
}
}

void SxCreaseData::prepareForSegment (const SxSegment& segment, int seedBase)
{
    const double dx = (double) segment.mPt2.x - segment.mPt1.x, dy = (double) segment.mPt2.y - segment.mPt1.y;
    length = (float) std::hypot (dx, dy);
    invLength = length > 0 ? 1 / length : 0;
    foldSign = mWayup != 0 ? 1.0f : -1.0f;
    normalX = (float) -dy * invLength;
    normalY = (float) dx * invLength;
    endAttributes = { segment.mPt2.attr[0], segment.mPt2.attr[1], segment.mPt2.attr[2], segment.mPt1.attr[3] };

    noise.setSeed ((int) ((uint32) seedBase + (uint32) mSeed * 33));
    noise.setDivisor (mFrequency / 25 * 0.5f);
    noise.setOctaveCount (7);
}

int SxCreaseData::prepareFold (SxSegment& segment, int width, int height)
{
    const auto picture = wholeRect (width, height);
    segment.extendToRect (picture);
    segment.updateDirection();
    prepareForSegment (segment, mSeed);

    const auto border = segment.nearestBorderPoint (picture, 1);

    if ((border.y - segment.mPt1.y) * segment.dirX - (border.x - segment.mPt1.x) * segment.dirY > 0)
    {
        std::swap (segment.mPt1, segment.mPt2);
        segment.updateDirection();
    }

    float deepest = 0;

    forEachPositionInOrder (PixelArea::whole (width - 1, height - 1),
                            [&] (int x, int y)
                            {
                                if (const Place place (segment, x, y); place.isOnFlap())
                                    deepest = jmax (deepest, -place.across);
                            });

    return toInt (deepest);
}

void renderPaperCreases (SxFloatPlane& plane, SxFloatPlane* secondPlane, const std::vector<SxSegment>& segments,
                         const std::vector<SxCreaseData>& creases, const SxImageAlphaByte* paper)
{
    renderCreaseBand (plane, secondPlane, segments, creases, paper, kUnsetRect);
}

void renderCreaseBand (SxFloatPlane& plane, SxFloatPlane* secondPlane, const std::vector<SxSegment>& segments,
                       const std::vector<SxCreaseData>& creases, const SxImageAlphaByte* paper, const SxRect& band)
{
    const auto area = areaOf (&band, plane);

    for (size_t i = 0; i < jmin (segments.size(), creases.size()); ++i)
    {
        auto line = segments[i];
        auto data = creases[i];
        line.updateDirection();
        data.prepareForSegment (line, data.mSeed);

        const Crease crease { line, data, plane, secondPlane, paper };
        const auto addRidge = [&] (float depth, float width)
        {
            crease.addRidge (area.within (plane.width - 1, plane.height - 1), depth * fullDepth,
                             shareOfLongerSide (plane, 0.5f * width));
        };

        if (data.mCreaseType == SxCreaseData::crease)
        {
            const float depth = data.mDepth * 0.1f + 0.0125f;
            addRidge (depth, data.mWidth * 0.2f + 0.1f + depth * 0.1f);
        }
        else if (data.mCreaseType == SxCreaseData::fold)
        {
            addRidge ((data.mDepth * 0.85f + 0.15f) * ((data.mWidth + 1) * 0.5f), data.mWidth * 0.5f + 0.125f);
        }
        else if (data.mCreaseType == SxCreaseData::step || data.mCreaseType == SxCreaseData::groove)
        {
            crease.addStepOrGroove (area);
        }
    }
}

void drawSoftCrease (SxSegment& segment, SxFloatPlane& plane, const SxCreaseData& data, const SxImageAlphaByte* paper)
{
    segment.updateDirection();
    Crease { segment, data, plane, nullptr, paper }.addRidge (areaOf (nullptr, plane), data.mDepth,
                                                              shareOfLongerSide (plane, data.mWidth));
}

void renderFolds (SxImageRgbaBytes& picture, SxImageRgbaBytes& overlay, SxFloatPlane& plane,
                  const std::vector<SxSegment>& segments, const std::vector<SxCreaseData>& creases,
                  const SxImageAlphaByte* paper, float amount)
{
    const SxImageRgbaBytes unfolded (picture);

    for (size_t i = 0; i < jmin (segments.size(), creases.size()); ++i)
    {
        if (creases[i].mCreaseType != SxCreaseData::flap)
            continue;

        auto line = segments[i];
        auto data = creases[i];

        if (const float reach = std::trunc ((float) data.prepareFold (line, picture.width, picture.height) * amount);
            reach > 0)
            Crease { line, data, plane, nullptr, paper }.fold (picture, unfolded, overlay, reach);
    }
}
