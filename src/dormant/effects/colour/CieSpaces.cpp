#include "dormant/effects/colour/ColourMatrix.h"
#include "dormant/effects/colour/ColourSpaces.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
// clang-format off
constexpr ColourMatrix linearToXyz { { { 0.41239558896741424,  0.3575834307637148,  0.18049264738170157 },
                                       { 0.21258623078559555,  0.7151703037034108,  0.07220049864333623 },
                                       { 0.019297215491746945, 0.11918386458084854, 0.9504971251315798 } } };

constexpr ColourMatrix xyzToLinear { { {  3.2406, -1.5372, -0.4986 },
                                       { -0.9689,  1.8758,  0.0415 },
                                       {  0.0557, -0.2040,  1.0570 } } };

constexpr ColourMatrix toLms { { {  0.7328, 0.4296, -0.1624 },
                                 { -0.7036, 1.6975,  0.0061 },
                                 {  0.0030, 0.0136,  0.9834 } } };

constexpr ColourMatrix fromLms { { {  1.096123820835514, -0.278869000218287, 0.182745179382773 },
                                   {  0.454369041975359,  0.473533154307412, 0.072097803717229 },
                                   { -0.009627608738429, -0.005698031216113, 1.015325639954543 } } };
// clang-format on

constexpr double whiteX = 0.950456, whiteZ = 1.088754, whiteU = 0.19783940212891712, whiteV = 0.46834220078579497;

float linearised (double v)
{
    return (float) (v <= 0.0404482362771076 ? v / 12.92 : std::pow ((v + 0.055) / 1.055, 2.4));
}

float encoded (float v)
{
    return v <= 0.0031306684425005883 ? 12.92f * v : 1.055f * std::pow (v, 0.41666666f) - 0.055f;
}

/** To a float's precision for values from 0.001 up, in steps that the compiler can take for several values at once. */
inline float cubeRoot (float value)
{
    int32 bits;
    std::memcpy (&bits, &value, sizeof (bits));
    bits = (int32) ((float) bits / 3) + 709921077; // a third of the exponent

    float root;
    std::memcpy (&root, &bits, sizeof (root));

    for (int i = 0; i < 3; ++i)
        root -= (root - value / (root * root)) * (1.0f / 3);

    return root;
}

inline float labCurve (float t)
{
    const float root = cubeRoot (jmax (t, 0.001f));
    return t >= 0.008856451679035631f ? root : 7.787037037037037f * t + 0.13793103448275862f;
}

inline float inverseLabCurve (float t)
{
    return t >= 0.20689655172413793f ? t * t * t : (t - 0.13793103448275862f) * 0.12841854934601665f;
}

inline void xyzToDisplayable (float* r, float* g, float* b, float x, float y, float z)
{
    xyzToLinear.apply (r, g, b, x, y, z);
    const float lacking = jmin (*r, *g, *b, 0.0f);
    *r -= lacking;
    *g -= lacking;
    *b -= lacking;
}

template <ColourConversion& first, ColourConversion& second>
void through (float* out1, float* out2, float* out3, float in1, float in2, float in3)
{
    first (&in1, &in2, &in3, in1, in2, in3);
    second (out1, out2, out3, in1, in2, in3);
}

/** The sRGB curve between bytes and linear values, both ways, as tables. */
class ByteCurve
{
public:
    static const ByteCurve& get()
    {
        static const ByteCurve curve;
        return curve;
    }

    SxRgbaFloatPixel toLinear (SxRgbaPixel p) const
    {
        return { (float) p.alpha, linear[p.red], linear[p.green], linear[p.blue] };
    }

    SxRgbaPixel toBytes (const SxRgbaFloatPixel& p) const
    {
        return { toByte (p.alpha), level (p.red), level (p.green), level (p.blue) };
    }

private:
    static constexpr int numSteps = 4096; // so many that none holds the starts of two levels

    ByteCurve()
    {
        for (int i = 0; i < 256; ++i)
            linear[i] = linearised ((float) i / 255);

        linear[256] = 2;

        for (int i = 0; i <= numSteps; ++i)
            levelAtStep[i] = (uint8) (std::upper_bound (linear, linear + 256, (float) i / numSteps) - linear - 1);
    }

    uint8 level (float value) const
    {
        value = toUnit (value);
        const int below = levelAtStep[(int) (value * numSteps)];
        return (uint8) (below + (value >= linear[below + 1] ? 1 : 0));
    }

    float linear[257];
    uint8 levelAtStep[numSteps + 1];
};

inline void linearToLab (SxRgbaFloatPixel& p)
{
    float x, y, z;
    linearToXyz.apply (&x, &y, &z, p.red, p.green, p.blue);
    xyzToLab (&p.red, &p.green, &p.blue, x, y, z);
}

inline void labToLinear (SxRgbaFloatPixel& p)
{
    float x, y, z;
    labToXyz (&x, &y, &z, p.red, p.green, p.blue);
    xyzToDisplayable (&p.red, &p.green, &p.blue, x, y, z);
}

/** Converts a row at a time in three loops, so that the middle one, which looks nothing up, becomes vector code. */
template <void (&convert) (SxRgbaFloatPixel&), class Source, class Dest, class Read, class Write>
void convertPixels (const Source& source, Dest& dest, Read read, Write write)
{
    const auto area = areaOf (nullptr, source, dest);

    forEachRow (0, area.bottom, area.getWidth() * 4,
                [&] (int y)
                {
                    std::vector<SxRgbaFloatPixel> row ((size_t) area.getWidth());
                    std::transform (source.getRowPointer (y), source.getRowPointer (y) + row.size(), row.begin(), read);

                    for (auto& pixel : row)
                        convert (pixel);

                    std::transform (row.begin(), row.end(), dest.getRowPointer (y), write);
                });
}

template <class Dest, class Write>
void convertToLab (const SxImageRgbaBytes& source, Dest& dest, Write write)
{
    convertPixels<linearToLab> (
        source, dest, [&curve = ByteCurve::get()] (SxRgbaPixel p) { return curve.toLinear (p); }, write);
}

template <class Source, class Read>
void convertFromLab (const Source& source, SxImageRgbaBytes& dest, Read read)
{
    convertPixels<labToLinear> (source, dest, read,
                                [&curve = ByteCurve::get()] (const SxRgbaFloatPixel& p) { return curve.toBytes (p); });
}

constexpr auto asItIs = [] (const SxRgbaFloatPixel& p) { return p; };
}

void rgbToXyz (float* x, float* y, float* z, float r, float g, float b)
{
    linearToXyz.apply (x, y, z, linearised (r), linearised (g), linearised (b));
}

void xyzToRgb (float* r, float* g, float* b, float x, float y, float z)
{
    xyzToDisplayable (r, g, b, x, y, z);

    for (auto* component : { r, g, b })
        *component = encoded (*component);
}

void xyzToLab (float* l, float* a, float* b, float x, float y, float z)
{
    const float fx = labCurve (x * (float) (1 / whiteX)), fy = labCurve (y), fz = labCurve (z * (float) (1 / whiteZ));
    *l = 116 * fy - 16;
    *a = 500 * (fx - fy);
    *b = 200 * (fy - fz);
}

void labToXyz (float* x, float* y, float* z, float l, float a, float b)
{
    const float fy = (l + 16) / 116;
    *x = (float) whiteX * inverseLabCurve (fy + a / 500);
    *y = inverseLabCurve (fy);
    *z = (float) whiteZ * inverseLabCurve (fy - b / 200);
}

void xyzToLuv (float* l, float* u, float* v, float x, float y, float z)
{
    const double sum = x + 15.0 * y + 3.0 * z;
    *l = 116 * labCurve (y) - 16;
    *u = (float) (13 * *l * ((sum > 0 ? 4 * x / sum : 0) - whiteU));
    *v = (float) (13 * *l * ((sum > 0 ? 9 * y / sum : 0) - whiteV));
}

void luvToXyz (float* x, float* y, float* z, float l, float u, float v)
{
    const double scale = 13.0 * (l != 0 ? l : 1), ownU = u / scale + whiteU, ownV = v / scale + whiteV;
    *y = inverseLabCurve ((l + 16) / 116);
    *x = (float) (*y * 9 * ownU / (4 * ownV));
    *z = (float) (*y * ((3 - 0.75 * ownU) / ownV - 5));
}

void xyzToLch (float* l, float* c, float* h, float x, float y, float z)
{
    float a, b;
    xyzToLab (l, &a, &b, x, y, z);
    const double hue = radiansToDegrees (std::atan2 ((double) b, (double) a));
    *c = std::sqrt (a * a + b * b);
    *h = (float) (hue < 0 ? hue + 360 : hue);
}

void lchToXyz (float* x, float* y, float* z, float l, float c, float h)
{
    const double angle = degreesToRadians ((double) h);
    labToXyz (x, y, z, l, (float) (c * std::cos (angle)), (float) (c * std::sin (angle)));
}

void xyzToCat02Lms (float* l, float* m, float* s, float x, float y, float z) { toLms.apply (l, m, s, x, y, z); }
void cat02LmsToXyz (float* x, float* y, float* z, float l, float m, float s) { fromLms.apply (x, y, z, l, m, s); }

void rgbToLab (float* l, float* a, float* b, float red, float green, float blue)
{
    through<rgbToXyz, xyzToLab> (l, a, b, red, green, blue);
}

void labToRgb (float* red, float* green, float* blue, float l, float a, float b)
{
    through<labToXyz, xyzToRgb> (red, green, blue, l, a, b);
}

void rgbToLuv (float* l, float* u, float* v, float r, float g, float b)
{
    through<rgbToXyz, xyzToLuv> (l, u, v, r, g, b);
}

void luvToRgb (float* r, float* g, float* b, float l, float u, float v)
{
    through<luvToXyz, xyzToRgb> (r, g, b, l, u, v);
}

void rgbToLch (float* l, float* c, float* h, float r, float g, float b)
{
    through<rgbToXyz, xyzToLch> (l, c, h, r, g, b);
}

void lchToRgb (float* r, float* g, float* b, float l, float c, float h)
{
    through<lchToXyz, xyzToRgb> (r, g, b, l, c, h);
}

void rgbToCat02Lms (float* l, float* m, float* s, float r, float g, float b)
{
    through<rgbToXyz, xyzToCat02Lms> (l, m, s, r, g, b);
}

void cat02LmsToRgb (float* r, float* g, float* b, float l, float m, float s)
{
    through<cat02LmsToXyz, xyzToRgb> (r, g, b, l, m, s);
}

void colourToLab (SxRgbaPixel colour, SxRgbaFloatPixel& lab)
{
    auto converted = ByteCurve::get().toLinear (colour);
    linearToLab (converted);
    lab = { lab.alpha, converted.red, converted.green, converted.blue };
}

void SxImageRgbaBytes::toLabFloatInto (SxImageRgbaFloat& lab) const { convertToLab (*this, lab, asItIs); }

void SxImageRgbaBytes::fromLabFloat (const SxImageRgbaFloat& lab) { convertFromLab (lab, *this, asItIs); }

void SxImageRgbaBytes::toLabBytesInto (SxImageRgbaBytes& lab) const
{
    convertToLab (*this, lab,
                  [] (const SxRgbaFloatPixel& p) {
                      return SxRgbaPixel (toByte (p.alpha), toByte (p.red * 2.55f), toByte (p.green + 128),
                                          toByte (p.blue + 128));
                  });
}

void SxImageRgbaBytes::fromLabBytes (const SxImageRgbaBytes& lab)
{
    convertFromLab (lab, *this,
                    [] (SxRgbaPixel p) {
                        return SxRgbaFloatPixel { (float) p.alpha, p.red / 2.55f, p.green - 128.0f, p.blue - 128.0f };
                    });
}

void SxImageRgbaBytes::colourDistanceMapInto (SxImageRgbaBytes& dest, float blurRadius) const
{
    toLabBytesInto (dest);

    int64 sums[3] = {};

    pixelsOf (dest).inOrder (
        [&sums] (SxRgbaPixel p)
        {
            sums[0] += p.red;
            sums[1] += p.green;
            sums[2] += p.blue;
        });

    const auto mean = [&] (int i) { return (int) (sums[i] / jmax<int64> (1, (int64) dest.getNumPixels())); };
    const int l = mean (0), a = mean (1), b = mean (2);

    SxImageRgbaBytes blurred (dest.width, dest.height);
    fractionalBoxBlurInto (dest, blurred, blurRadius);
    uint8 largest = 1;

    pixelsOf (dest, blurred)
        .inOrder (
            [&] (SxRgbaPixel& out, SxRgbaPixel p)
            {
                out = greyPixel (out.alpha,
                                 toByte ((squared (p.red - l) + squared (p.green - a) + squared (p.blue - b)) / 765));
                largest = jmax (largest, out.red);
            });

    applyTable (makeByteTable ([&] (int level) { return (float) level * (255.0f / largest); }), dest, dest);
}

int clampChromaticityToGamut (float& x, float& y, int& level, bool adjust)
{
    constexpr double x0 = 0.3128, y0 = 0.329;
    constexpr double red[] { 3.240479, -1.53715, -0.498535 }, green[] { -0.969256, 1.876992, 0.041556 },
        blue[] { 0.055648, -0.204043, 1.057311 };

    // The channel that fills up first depends on the direction from white.
    const double dx = x - x0, dy = y - y0;
    const double* channel = dy > 0 ? (dx > 0 && dy < dx * 0.176247 / 0.106519 ? red : green)
                                   : (dy * 0.008146 / -0.174805 > dx ? blue : red);

    // Its value at luminance 1, times y, is linear in the chromaticity.
    const auto valueTimesY = [channel] (double atX, double atY)
    { return channel[0] * atX + channel[1] * atY + channel[2] * (1 - atX - atY); };
    const int largest = jmax (0, toInt (255.0 * y / valueTimesY (x, y)));

    if (largest >= level)
        return 0;

    if (! adjust)
    {
        level = largest;
        return 0;
    }

    const int excess = level - largest;
    double share = 1; // of the way to white

    if (level < 255)
    {
        const auto overshoot = [&] (double atX, double atY) { return valueTimesY (atX, atY) - 255.0 / level * atY; };
        share = toUnit ((float) (overshoot (x, y) / (overshoot (x, y) - overshoot (x0, y0))));
    }

    x = (float) (x - dx * share);
    y = (float) (y - dy * share);
    level = jmin (level, 255);
    return excess;
}
