#include "dormant/effects/textures/GreyTextures.h"

#include "dormant/effects/noise/SxFractalNoise.h"
#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/BinaryPack.h"

#include <mutex>

namespace
{
constexpr int side = 512;
constexpr float fullTurn = MathConstants<float>::twoPi;

/** A value around 0.5 that repeats with the texture: four shifted copies, each fading out towards its own seam. */
template <class Value>
float seamless (float x, float y, Value&& valueAt)
{
    float sum = 0, power = 0;

    for (float shiftY : { 0, side })
    {
        for (float shiftX : { 0, side })
        {
            const float weight = (shiftX == 0 ? x : side - x) * (shiftY == 0 ? y : side - y);
            sum += weight * (valueAt (x + shiftX, y + shiftY) - 0.5f);
            power += weight * weight;
        }
    }

    return 0.5f + sum / std::sqrt (power);
}

/** Noise in cells of that length and width, turned by an angle. */
auto streaks (int seed, float length, float width, float turns = 0)
{
    return [noise = SxFractalNoise (seed), length, width, c = std::cos (turns * fullTurn),
            s = std::sin (turns * fullTurn)] (float x, float y)
    {
        return seamless (
            x, y, [&] (float u, float v) { return noise.sample ((u * c + v * s) / length, (v * c - u * s) / width); });
    };
}

template <class Value>
SxRef<SxImageAlphaByte> draw (Value&& valueAt)
{
    auto texture = makeRef<SxImageAlphaByte> (side, side);
    const auto drawPixel = [&] (int x, int y)
    { pixelAt (*texture, x, y) = toByte (valueAt ((float) x, (float) y) * 255); };
    forEachPosition (areaOf (nullptr, *texture), drawPixel, 64);
    return texture;
}

/** Uneven threads that go over and under one another. */
SxRef<SxImageAlphaByte> drawCanvas()
{
    return draw (
        [weft = streaks (1, 40, 4), warp = streaks (2, 4, 40)] (float x, float y)
        {
            constexpr float threadsPerPixel = 1.0f / 4;
            const float across = std::sin ((x + 0.5f) * threadsPerPixel * fullTurn / 2),
                        down = std::sin ((y + 0.5f) * threadsPerPixel * fullTurn / 2);
            return across * down > 0 ? 0.35f * std::abs (down) + 0.6f * weft (x, y)
                                     : 0.35f * std::abs (across) + 0.6f * warp (x, y);
        });
}

/** Pale, bent hairs on a felted ground. */
SxRef<SxImageAlphaByte> drawFibres()
{
    auto texture = draw ([ground = streaks (3, 5, 5)] (float x, float y) { return 0.3f + 0.5f * ground (x, y); });
    Random random (4);

    for (int fibre = 0; fibre < 2500; ++fibre)
    {
        const float bend = (random.nextFloat() - 0.5f) * 0.08f, strength = 0.15f + 0.4f * random.nextFloat();
        float x = random.nextFloat() * side, y = random.nextFloat() * side, angle = random.nextFloat() * fullTurn;

        for (int left = 15 + random.nextInt (50); left > 0; --left, angle += bend)
        {
            auto& value = pixelAt (*texture, negativeAwareModulo ((int) std::floor (x += std::cos (angle)), side),
                                   negativeAwareModulo ((int) std::floor (y += std::sin (angle)), side));
            value = mixBytes (value, 255, strength);
        }
    }

    return texture;
}

/** Patches of bristle marks in two directions. */
SxRef<SxImageAlphaByte> drawBrushMarks (int variant)
{
    const float turns = 0.11f * (float) variant;

    return draw ([first = streaks (10 + variant, 70, 4, turns), second = streaks (20 + variant, 70, 4, turns + 0.2f),
                  patches = streaks (30 + variant, 90, 60, turns)] (float x, float y)
                 { return jmap (toUnit ((patches (x, y) - 0.5f) * 12 + 0.5f), first (x, y), second (x, y)); });
}

/** The tooth of paper, under faint clouds. */
SxRef<SxImageAlphaByte> drawPaper (int seed, float toothSize)
{
    return draw ([tooth = streaks (seed, toothSize, toothSize, 0.07f), clouds = streaks (seed + 100, 60, 60)] (
                     float x, float y) { return tooth (x, y) + 0.2f * (clouds (x, y) - 0.5f); });
}

SxRef<SxImageAlphaByte> drawTexture (const String& name)
{
    for (int variant = 1; variant <= 4; ++variant)
    {
        if (name == "Gouche" + String (variant))
            return drawBrushMarks (variant);

        if (name == "Realism-" + String (variant))
            return drawPaper (40 + variant, 3 + 1.5f * (float) variant);
    }

    if (name == "Newsprint_t")
        return drawPaper (60, 4);

    return name == "Canvas" ? drawCanvas()
                            : (name == "Fibers" ? drawFibres() : (name == "GrainF_t" ? drawPaper (50, 2.5f) : nullptr));
}
}

SxRef<SxImageAlphaByte> loadGreyTexture (const String& packGroup, const String& name)
{
    if (auto packed = loadBinaryPackAlphaImage (packGroup, name))
        return packed;

    static std::mutex lock;
    static std::map<String, SxRef<SxImageAlphaByte>> drawn;
    const std::scoped_lock locked (lock);
    auto& texture = drawn[name];

    if (texture == nullptr)
        texture = drawTexture (name);

    return texture != nullptr ? SxImageAlphaByte::createCopy (texture.get()) : nullptr;
}
