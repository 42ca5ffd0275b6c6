#include "dormant/gpu/Dabs.h"
#include "dormant/gpu/brushes/SpriteRendererWetOilBrush.h"

// The relief of paint, worked out once more without GL, pixel by pixel, for a scene in which no value is special.

namespace
{
constexpr int width = 48, height = 40;

struct Texel
{
    float r = 0, g = 0, b = 0, a = 0;
};

Texel operator+ (Texel x, Texel y) { return { x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a }; }
Texel operator* (Texel x, float f) { return { x.r * f, x.g * f, x.b * f, x.a * f }; }

template <class Value>
Value mix (Value from, Value to, float share)
{
    return from * (1 - share) + to * share;
}

float smoothstep (float from, float to, float x)
{
    const float t = jlimit (0.0f, 1.0f, (x - from) / (to - from));
    return t * t * (3 - 2 * t);
}

float fract (float x) { return x - std::floor (x); }

/** Eight bits for each channel, read between its pixels as a texture is. */
struct Field
{
    template <class TexelAt>
    explicit Field (TexelAt texelAt)
    {
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                put (x, y, texelAt (x, y));
    }

    void put (int x, int y, Texel t)
    {
        const auto stored = [] (float v) { return std::round (jlimit (0.0f, 1.0f, v) * 255) / 255; };
        texels[(size_t) (y * width + x)] = { stored (t.r), stored (t.g), stored (t.b), stored (t.a) };
    }

    Texel get (int x, int y) const
    {
        return texels[(size_t) (jlimit (0, height - 1, y) * width + jlimit (0, width - 1, x))];
    }

    /** In pixels, whose centres lie at halves. */
    Texel at (vecmath::Vec2 place) const
    {
        const float left = std::floor (place.x - 0.5f), top = std::floor (place.y - 0.5f);
        const float across = place.x - 0.5f - left, down = place.y - 0.5f - top;
        const int x = (int) left, y = (int) top;
        return mix (mix (get (x, y), get (x + 1, y), across), mix (get (x, y + 1), get (x + 1, y + 1), across), down);
    }

    Picture asPicture() const
    {
        const auto byte = [] (float v) { return (uint8) std::lround (v * 255); };
        return makePicture (width, height,
                            [&] (int x, int y)
                            {
                                const auto t = get (x, y);
                                return SxRgbaPixel (byte (t.a), byte (t.r), byte (t.g), byte (t.b));
                            });
    }

    std::array<Texel, width * height> texels;
};

/** Smooth and aimless, from low to high. */
float wave (int seed, int x, int y, float low = 0, float high = 1)
{
    const float s = (float) seed;
    return low
           + (high - low)
                 * (0.5f + 0.25f * std::sin (x * (0.5f + 0.05f * s) + s * 1.7f)
                    + 0.25f * std::cos (y * (0.6f - 0.03f * s) + x * 0.1f + s));
}

using vecmath::Vec2;
using vecmath::Vec3;

Vec2 centreOf (int x, int y) { return { (float) x + 0.5f, (float) y + 0.5f }; }
Vec2 across (Vec2 flow) { return { -flow.y, flow.x }; }

template <class TexelAt>
Field fieldOf (TexelAt texelAt)
{
    return Field ([&] (int x, int y) { return texelAt (centreOf (x, y)); });
}

/** The brush, with a look at what its passes hand to one another. */
struct OpenBrush : SpriteRendererWetOilBrush
{
    using SpriteRendererWetOilBrush::SpriteRendererWetOilBrush;

    float singleDabReliefFusion() const override { return 0.5f; }

    Field getNormals() const { return read (normalSourceTexture()); }
    Field getHeights() const { return read (heightSourceTexture()); }
    Field getShade() const { return read (shadowTarget.texture.get()); }
    Field getPaint() const { return read (colourTarget.texture.get(), true); }
    Field getFlowedPaint() const { return read (colourSourceTexture(), true); }

private:
    static Field read (GLuint texture, bool hasAlphaFirst = false)
    {
        const ScopedGLContext context;
        SxImageRgbaBytes bytes (width, height);
        readTextureToImagePremultiplied (texture, bytes);
        return Field (
            [&] (int x, int y)
            {
                const auto p = bytes.getPixel (x, y);
                const Texel t { (float) p.red, (float) p.green, (float) p.blue, (float) p.alpha };
                return (hasAlphaFirst ? Texel { t.g, t.b, t.a, t.r } : t) * (1 / 255.0f);
            });
    }
};

std::unique_ptr<SpriteSheet> sheetOf (const Field& field)
{
    auto sheet = std::make_unique<SpriteSheet>();
    sheet->setImage (field.asPicture(), true);
    sheet->addEntry ({ "Dab", { 0, 0, (float) width, (float) height } }, 0);
    return sheet;
}

struct Dab
{
    float opacity, depth, continuation;
};

constexpr Dab paintedDabs[] = { { 0.6f, 0.8f, 0 }, { 0.45f, 0.3f, 0.001f }, { 0.3f, 0.6f, 0.0004f } };
constexpr BrushLight lamp { 0.13f, 0.2f, 0.85f, { 230, 255, 240, 200 } };

Vec3 direction (float azimuth, float elevation)
{
    const float turn = MathConstants<float>::twoPi * azimuth, lift = MathConstants<float>::halfPi * elevation;
    return { std::cos (turn) * std::cos (lift), std::sin (turn) * std::cos (lift), std::sin (lift) };
}

float lampRed() { return lamp.colour.red / 255.0f * lamp.colour.alpha / 255.0f; }

struct PaintedRelief
{
    const OpenBrush& brush;
    const Field &picture, &normalMap, &tensors, &gating, &stripes;
    const float crossBleed, streak, reliefAmount, participation, reach, relaxation;

    static constexpr float docScale = 0.5f;

    Field normals { [] (int, int) { return Texel { 0.5f, 0.5f, 1, 0 }; } };
    Field heights { [] (int, int) { return Texel(); } }, pattern = heights, shade = heights;

    void layDabs()
    {
        const auto lay = [] (Field& target, int x, int y, Texel t, bool addsAlpha = false)
        {
            const auto below = target.get (x, y);
            auto sum = below * (1 - t.a) + t * t.a;
            sum.a = addsAlpha ? t.a + below.a * (1 - t.a) : sum.a;
            target.put (x, y, sum);
        };

        for (auto& dab : paintedDabs)
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                {
                    const auto b = picture.get (x, y);
                    auto n = normalMap.get (x, y);
                    const float fusion = dab.continuation >= 0.0005f   ? 1
                                         : dab.continuation >= 0.0001f ? brush.singleDabReliefFusion()
                                                                       : 0;
                    const float wet = jmin (fusion * brush.depthFusion, 0.9f);
                    const float nx = n.r * 2 - 1, ny = n.g * 2 - 1, kept = 1 - wet * 0.8f;
                    const float crown = 1 - brush.heightCrown * (1 - smoothstep (0, 0.6f, b.a));
                    const float h = (0.35f + 0.65f * dab.depth) * crown;

                    lay (pattern, x, y,
                         { jmin (b.r * 0.85f + std::hypot (nx, ny) * 0.15f, 1.0f), 0.5f + (nx + ny) * 0.25f, 0,
                           b.a * dab.opacity },
                         true);
                    lay (normals, x, y,
                         { nx * (1 - wet * 0.6f) / 2 + 0.5f, ny * (1 - wet * 0.6f) / 2 + 0.5f, n.b,
                           n.a * b.a * dab.opacity * kept });
                    lay (heights, x, y, { h, h, h, b.a * dab.opacity * kept });
                }
    }

    Vec2 flowAt (Vec2 place, Vec2 missing) const
    {
        const auto t = tensors.at (place);
        const Vec2 flow { t.r - t.b, t.g - t.a };
        return vec2LengthSq (flow) < 0.0001f ? missing : flow * (1 / vec2Length (flow));
    }

    Texel patternAt (Vec2 place, Vec2 flow) const
    {
        const auto offset = flow * (docScale * (0.25f + 1.75f * brush.patternWidth));
        auto p = pattern.at (place) * 0.5f + (pattern.at (place - offset) + pattern.at (place + offset)) * 0.25f;
        const float a = p.a;
        p = p * (1 / jmax (a, 0.001f));
        p.a = a;
        return p;
    }

    struct Finger
    {
        float weight;
        Vec2 end, middle;
    };

    Finger fingerAt (Vec2 place, Vec2 flow) const
    {
        const auto s = stripes.at (place);
        float share, side, length, opacity;

        if (brush.usesBrushPattern)
        {
            const auto p = patternAt (place, flow);
            const float core = jmin (smoothstep (0.15f + 0.2f * streak, 0.85f, p.r) * (1 + participation), 1.0f);
            const float strict = 1 - relaxation;
            side = p.b < 0.5f ? -1.0f : 1.0f;
            length = (0.35f + 0.8f * p.r + (p.b - 0.5f) * (0.2f + 0.4f * streak)) * (1 + reach);
            opacity =
                smoothstep (0.03f * strict, 0.18f * strict, std::abs (p.b - 0.5f)) * smoothstep (0.08f, 0.6f, p.a);
            share = core * smoothstep (0, 0.25f, core - (1 - crossBleed) * 0.6f);
        }
        else
        {
            // The stripes keep away from the rims of their bands, which are ragged by chance.
            side = (int) (s.r * 3) % 2 == 0 ? -1.0f : 1.0f;
            length = mix (0.9f, 0.35f + 1.3f * s.b, streak);
            opacity = mix (1.0f, 0.55f + 0.6f * fract (s.b * 4.73f), streak * 0.8f);
            share = fract (s.b * 5.13f) <= 0.25f + 0.75f * crossBleed ? 1.0f : 0.0f;
        }

        const float stride = (4 + 14 * crossBleed) * docScale * length / 6;
        auto end = place, middle = place, direction = across (flow) * side;
        float travel = 0;

        for (; travel < 6; ++travel)
        {
            const auto next = end + direction * stride, there = flowAt (next, flow);

            if (std::abs (vec2Dot (flow, there)) < 0.55f || gating.at (next).g >= 0.8f)
                break;

            end = next;
            middle = travel < 3 ? next : middle;
            const auto onward = across (there) * side;
            direction = vec2Dot (direction, onward) < 0 ? onward * -1 : onward;
        }

        return { share * opacity * smoothstep (0.5f, 2, travel), end, middle };
    }

    Texel flowed (const Field& field, Vec2 place, bool isNormalMap) const
    {
        const auto flow = flowAt (place, { 1, 0 });
        const auto g = gating.at (place);
        const float gate = smoothstep (0.12f, 0.45f, g.r) * (1 - smoothstep (0.55f, 0.85f, g.g));
        const auto centre = field.at (place);
        auto sum = centre;
        float count = 1;

        for (int i : { -4, -3, -2, -1, 1, 2, 3, 4 })
        {
            const auto there = place + across (flow) * (docScale * 1.5f * (float) i);
            const float match = smoothstep (0.7f, 0.92f, std::abs (vec2Dot (flow, flowAt (there, flow))));
            sum = sum + field.at (there) * match;
            count += match;
        }

        auto result = mix (centre, sum * (1 / count), reliefAmount * gate);
        const auto finger = fingerAt (place, flow);
        const float drag = crossBleed * brush.reliefDrag * gate * finger.weight;
        const float a = result.a;
        result = mix (result, field.at (finger.end), jmin (drag, 0.9f));
        result.a = a;

        if (isNormalMap)
        {
            const auto s = stripes.at (place);
            const float groove = brush.usesBrushPattern ? patternAt (place, flow).g - 0.5f
                                                        : 0.5f * (s.g - 0.5f) + 0.25f * std::sin (s.r * 60);
            result.r += flow.x * groove * brush.furrow * drag * 0.5f;
            result.g += flow.y * groove * brush.furrow * drag * 0.5f;
        }

        return result;
    }

    // The flow of paint, whose colours are premultiplied

    static Texel straight (Texel paint)
    {
        const auto colour = paint * (1 / jmax (paint.a, 0.02f));
        return { colour.r, colour.g, colour.b, paint.a };
    }

    static float coverage (Texel paint) { return smoothstep (0.04f, 0.6f, paint.a); }
    static float apart (Texel x, Texel y)
    {
        return (std::abs (x.r - y.r) + std::abs (x.g - y.g) + std::abs (x.b - y.b)) * 0.333f;
    }

    static Texel mixedIn (Texel own, Texel other, float share)
    {
        auto paint = mix (own, other, share) * own.a;
        paint.a = own.a;
        return paint;
    }

    Texel bled (const Field& paint, Vec2 place, float bleed) const
    {
        const auto own = straight (paint.at (place));
        auto sum = own;
        float weights = 1;

        for (float way : { 1.0f, -1.0f })
        {
            const float length = docScale * (0.75f + 0.75f * bleed) * way;
            auto there = place, stride = flowAt (place, { 1, 0 }) * length;

            for (int i = 0; i < 12; ++i)
            {
                there = there + stride;
                const auto other = paint.at (there);
                const float weight =
                    coverage (other) * (1 - jmin (apart (straight (other), own) * brush.bleedInvSigma, 1.0f));
                sum = sum + straight (other) * weight;
                weights += weight;

                const auto next = flowAt (there, { 1, 0 }) * length;
                stride = vec2Dot (stride, next) < 0 ? next * -1 : next;
            }
        }

        return mixedIn (own, sum * (1 / weights), bleed * smoothstep (0.2f, 0.9f, own.a));
    }

    Texel pulled (const Field& paint, Vec2 place) const
    {
        const auto own = straight (paint.at (place)), g = gating.at (place);
        const auto finger = fingerAt (place, flowAt (place, { 1, 0 }));
        const auto atEnd = paint.at (finger.end), atMiddle = paint.at (finger.middle);
        const auto other = mix (straight (atMiddle), straight (atEnd), coverage (atEnd));
        const float where =
            smoothstep (0.2f, 0.9f, own.a) * smoothstep (0.1f, 0.35f, g.r) * (1 - smoothstep (0.6f, 0.9f, g.g));
        const float weight = where * finger.weight * jmax (coverage (atEnd), 0.8f * coverage (atMiddle))
                             * (1 - smoothstep (0.8f, 1.2f, apart (other, own))) * (0.75f + 0.25f * crossBleed);
        return mixedIn (own, other, jmin (weight, 0.97f));
    }

    static Vec3 towardsLight() { return direction (0.25f - lamp.azimuth, lamp.elevation); }

    /** The field at a place and on two crosses around it, all alike. */
    static Texel softened (const Field& field, Vec2 p, float r)
    {
        auto sum = field.at (p);

        for (float d : { r, -r, r / 2, -r / 2 })
            sum = sum + field.at ({ p.x + d, p.y }) + field.at ({ p.x, p.y + d });

        return sum * 0.11111f;
    }

    Texel shadeAt (Vec2 p) const
    {
        const auto light = towardsLight();
        const float sideways = std::hypot (light.x, light.y), scale = brush.shadowScale,
                    soft = brush.softenSurfaceNormals;
        const float relief =
            (1 - brush.dampenSurfaceNormals * 0.35f) * (brush.reliefStrength * 10 + 4) * lamp.depth * scale;
        const float stride = scale * 1.75f, range = 16 * stride, radius = scale * 3;
        const auto heightAt = [&] (float dx, float dy) { return heights.at ({ p.x + dx, p.y + dy }).r; };
        const float own =
            0.2f
            * (heightAt (0, 0) + heightAt (soft, 0) + heightAt (-soft, 0) + heightAt (0, soft) + heightAt (0, -soft));
        float steepest = 0, itsDistance = range;

        for (int i = 1; i <= 16; ++i)
        {
            const float away = (float) i * stride * mix (0.5f, 1.25f, (float) (i - 1) / 16);
            const float there = heightAt (light.x / sideways * away, light.y / sideways * away);
            const float slope = ((there - own) * relief - light.z / sideways * away) / away;

            if (slope > steepest)
                std::tie (steepest, itsDistance) = std::pair (slope, away);
        }

        const float far = jmin (itsDistance / range, 1.0f),
                    knee = (0.15f + 0.9f * brush.shadowSoftness) * (1 + 2 * far);
        const float around = softened (heights, p, radius).r + 0.11111f * (own - heightAt (0, 0));
        const float hollow = jmax ((around - own) * relief, 0.0f);
        return { steepest / (steepest + knee) * (1 - 0.6f * far), hollow * hollow / (hollow * hollow + 1), 0, 1 };
    }

    float litGrey (float grey, Vec2 p) const
    {
        const auto n = softened (normals, p, brush.softenSurfaceNormals), s = shade.at (p);
        const float flatter = 1 - brush.dampenSurfaceNormals;
        const auto normal = unit (
            mix (Vec3 { 0, 0, 1 }, Vec3 { (n.r * 2 - 1) * flatter, (n.g * 2 - 1) * flatter, n.b * 2 - 1 }, lamp.depth));
        const auto light = towardsLight(), halfway = unit (light + Vec3 { 0, 0, 1 });
        const float shadow = s.r * brush.castShadowStrength, facing = vec3Dot (normal, light) - light.z;
        float shine =
            std::pow (jmax (vec3Dot (normal, halfway), 0.0f), brush.shininess) - std::pow (halfway.z, brush.shininess);
        shine = jmax (shine, 0.0f) * brush.specularStrength * n.a * lamp.depth;
        shine *= 1 - 0.5f * shine;

        grey += brush.lightAdjuster * lampRed() * n.a * (facing > 0 ? facing * (1 - shadow) : facing / (light.z + 1));
        return (grey + lampRed() * shine * (1 - shadow)) * (1 - 0.35f * shadow - 0.5f * s.g * brush.aoStrength);
    }

    Picture light (float grey)
    {
        layDabs();
        const auto flowedNormals = fieldOf ([&] (Vec2 p) { return flowed (normals, p, true); });
        heights = fieldOf ([&] (Vec2 p) { return flowed (heights, p, false); });
        normals = flowedNormals;
        shade = fieldOf ([&] (Vec2 p) { return shadeAt (p); });
        return fieldOf (
                   [&] (Vec2 p)
                   {
                       const float lit = litGrey (grey, p);
                       return Texel { lit, lit, lit, 1 };
                   })
            .asPicture();
    }
};

/** The same for what one pass hands to the next, where a step more or less can make a pixel another one. */
void expectAlike (const char* pass, const Field& made, const Field& expected, int mostApart = 15)
{
    int apart = 0;

    for (size_t i = 0; i < made.texels.size(); ++i)
    {
        const auto difference = made.texels[i] + expected.texels[i] * -1;

        for (float channel : { difference.r, difference.g, difference.b, difference.a })
            apart += std::abs (channel) * 255 > 2.5f;
    }

    EXPECT_LE (apart, mostApart) << pass;
}

/** Rounding may tip a pixel here and there, but not many. */
void expectAlike (const SxImageRgbaBytes& painted, const Picture& expected, int mostApart = 6)
{
    int largest = 0, sum = 0;

    for (size_t i = 0; i < painted.getNumPixels(); ++i)
    {
        const int apart = std::abs (painted.pixels[i].red - expected->pixels[i].red);
        largest = jmax (largest, apart);
        sum += apart;
    }

    EXPECT_LE (largest, mostApart);
    EXPECT_LE (sum, width * height / 2);
}

using PaintedReliefs = GlTest;
} // namespace

TEST_F (PaintedReliefs, followThePassesRules)
{
    const Field picture (
        [] (int x, int y) {
            return Texel { wave (30, x, y), wave (7, x, y), wave (10, x, y), wave (2, x, y, 0.1f) };
        });
    const Field normalMap (
        [] (int x, int y) {
            return Texel { wave (3, x, y), wave (4, x, y), wave (5, x, y, 0.7f), wave (6, x, y, 0.6f) };
        });
    const Field tensors (
        [] (int x, int y)
        {
            const float angle = 0.3f + 0.02f * (float) (x + y) + (x > 40 ? 1.1f : 0) + (y > 28 ? 0.9f : 0);
            return x < 8 ? Texel() : Texel { std::cos (angle), std::sin (angle), -std::cos (angle), -std::sin (angle) };
        });
    const Field gating ([] (int x, int y) { return Texel { wave (8, x, y), wave (9, x, y, 0, 0.8f), 0, 1 }; });
    const Field stripes (
        [] (int x, int y) {
            return Texel { ((float) (y / 7 % 3) + wave (3, x, y, 0.4f, 0.6f)) / 3, wave (2, x, y), wave (5, x, y), 1 };
        });

    const Field colours (
        [] (int x, int y) {
            return Texel { wave (7, x, y), wave (2, x, y), wave (11, x, y), wave (4, x, y) };
        });
    const auto sheet = sheetOf (picture);
    const auto ground = flatPicture (width, height, grey (120));

    for (bool usesPattern : { false, true })
    {
        OpenBrush brush (SpriteSheetList ({ sheet.get() }), nullptr, 1, nullptr, nullptr, sheetOf (normalMap), 0, lamp);
        brush.usesBrushPattern = usesPattern;
        brush.depthFusion = 1;
        brush.heightCrown = 0.7f;
        brush.softenSurfaceNormals = 1.4f;
        brush.dampenSurfaceNormals = 0.15f;
        brush.specularStrength = 0.6f;
        brush.castShadowStrength = 0.9f;
        brush.aoStrength = 0.8f;
        brush.reliefStrength = 0.9f;
        brush.shadowScale = 1.2f;
        brush.lightAdjuster = brush.shadowAdjuster = 1.5f;
        brush.reliefDrag = 0.9f;
        brush.furrow = 0.9f;
        brush.patternWidth = 1;
        brush.setTensorField (tensors.asPicture(), 0);
        brush.setGatingImage (gating.asPicture());
        brush.setStripeImage (stripes.asPicture());
        brush.setCrossBleed (0.5f, 0.6f);
        brush.setReliefAmount (0.7f);
        brush.setPatternBoosts (0.3f, 0.4f, 0.2f);

        Dabs dabs;

        for (auto& dab : paintedDabs)
        {
            auto& added = dabs.add (*sheet, { 0, 0, (float) width, (float) height }, grey (120));
            added.colour2 = grey (120);
            added.texCoords = { 0, 0, 1, 0, 1, 1, 0, 1 }; // each pixel gets the texel that lies there
            added.setOpacity (dab.opacity);
            added.setOptions (0, dab.depth, dab.continuation);
        }

        const auto lit = copyOf (ground);
        auto all = kUnsetRect;
        brush.render (*lit, dabs.getSprites(), true, ground.get(), true, false, false);
        brush.uploadColourRegion (*lit, all);
        brush.composePasses (*lit);

        PaintedRelief expected {
            brush, picture, normalMap, tensors, gating, stripes, 0.5f, 0.6f, 0.7f, 0.3f, 0.4f, 0.2f
        };
        const auto expectedPicture = expected.light (120 / 255.0f);
        expectAlike (*lit, expectedPicture);
        expectAlike ("normals", brush.getNormals(), expected.normals);
        expectAlike ("heights", brush.getHeights(), expected.heights);

        expected.heights = brush.getHeights(); // a shadow makes much of half a level
        expectAlike ("shade", brush.getShade(), fieldOf ([&] (Vec2 p) { return expected.shadeAt (p); }), 250);

        // The same dabs in many colours
        for (auto* dab : dabs.getSprites())
            std::tie (dab->colour1, dab->colour2) = std::pair (bluePaint, redPaint);

        brush.bleedInvSigma = 3;
        brush.render (*lit, dabs.getSprites(), true, colours.asPicture().get(), true, false, false);
        brush.uploadColourRegion (*lit, all);
        const auto paint = brush.getPaint();

        brush.composePasses (*lit);
        expectAlike ("pulled paint", brush.getFlowedPaint(),
                     fieldOf ([&] (Vec2 p) { return expected.pulled (paint, p); }));

        brush.setTensorField (tensors.asPicture(), 0.7f);
        brush.setCrossBleed (0, 0);
        brush.composePasses (*lit);
        expectAlike ("bled paint", brush.getFlowedPaint(),
                     fieldOf ([&] (Vec2 p) { return expected.bled (paint, p, 0.7f); }));
    }
}

TEST_F (PaintedReliefs, ofSingleDabsFollowTheirRules)
{
    const Field picture ([] (int x, int y) { return Texel { 1, 1, 1, wave (2, x, y, 0.3f) }; });
    const Field normalMap (
        [] (int x, int y) {
            return Texel { wave (30, x, y), wave (32, x, y), 1, wave (6, x, y, 0.6f) };
        });
    const auto sheet = sheetOf (picture);
    const SpriteSheetList sheets ({ sheet.get() });
    const auto canvas = makeMask (4, 4, [] (int, int) { return 0; });
    const auto ground = flatPicture (width, height, grey (120));
    const auto light = direction (lamp.azimuth - 0.7853981634f, -lamp.elevation);
    Dabs dabs;
    dabs.add (*sheet, { 0, 0, (float) width, (float) height }, grey (120)).texCoords = { 0, 0, 1, 0, 1, 1, 0, 1 };
    dabs.getSprites()[0]->colour2 = grey (120);
    dabs.getSprites()[0]->setOptions (0, 0.8f, 0);

    const auto expected = [&] (auto changeAt)
    {
        return Field (
                   [&] (int x, int y)
                   {
                       const float painted = jlimit (0.0f, 1.0f, 120 / 255.0f + lampRed() * changeAt (centreOf (x, y)));
                       const float lit = mix (120 / 255.0f, painted, picture.get (x, y).a);
                       return Texel { lit, lit, lit, 1 };
                   })
            .asPicture();
    };
    const auto facing = [&] (Vec3 normal) {
        return vec3Dot (unit (mix (Vec3 { 0, 0, 1 }, unit (normal), lamp.depth)), light) - light.z;
    };

    SpriteRendererMultiColorSurfaceNormalBrush surface (sheets, nullptr, 1, nullptr, nullptr, sheetOf (normalMap), 0,
                                                        lamp);
    expectAlike (*dabs.paint (surface, ground),
                 expected (
                     [&] (Vec2 p)
                     {
                         Texel sum;

                         for (int dy : { -1, 0, 1 })
                             for (int dx : { -1, 0, 1 })
                                 sum = sum
                                       + normalMap.at ({ p.x + (float) dx, p.y + (float) dy })
                                             * (dx == 0 && dy == 0   ? 0.2f
                                                : dx == 0 || dy == 0 ? 0.123f
                                                                     : 0.077f);

                         const float f = facing ({ sum.r - 0.5f, sum.g - 0.5f, 0.5f });
                         return (f > 0 ? f : jmax (f / (light.z + 1), -1.0f)) * sum.a * 0.8f;
                     }),
                 2);

    SpriteRendererTextured_Spill spill (sheets, canvas.get(), 1, nullptr, 0, lamp);
    expectAlike (*dabs.paint (spill, ground),
                 expected (
                     [&] (Vec2 p)
                     {
                         const auto tap = [&] (float dx, float dy) { return picture.at ({ p.x + dx, p.y + dy }).a; };
                         const float s00 = tap (-1.5f, -1.5f), s20 = tap (1.5f, 1.5f), s01 = tap (-1.5f, 0),
                                     s21 = tap (1.5f, 0), s10 = tap (0, -1.5f), s12 = tap (0, 1.5f),
                                     s22 = tap (1.5f, 1);
                         return facing ({ s00 + s01 + s12 - s20 - s21 - s22, s00 + s10 + s20 - s12 - s12 - s22, 1 });
                     }),
                 2);
}
