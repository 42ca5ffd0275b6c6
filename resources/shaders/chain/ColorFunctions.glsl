// Hue, smallest and largest channel.
highp vec3 hueAndExtremes (highp vec3 c)
{
    highp vec4 K = vec4 (0.0, -1.0 / 3.0, 2.0 / 3.0, -1.0);
    highp vec4 p = mix (vec4 (c.bg, K.wz), vec4 (c.gb, K.xy), step (c.b, c.g));
    highp vec4 q = mix (vec4 (p.xyw, c.r), vec4 (c.r, p.yzx), step (p.x, c.r));
    highp float smallest = min (q.w, q.y);
    return vec3 (abs (q.z + (q.w - q.y) / (6.0 * (q.x - smallest) + 1.0e-10)), smallest, q.x);
}

highp vec3 pureHue (highp float hue)
{
    return clamp (abs (fract (hue + vec3 (1.0, 2.0 / 3.0, 1.0 / 3.0)) * 6.0 - 3.0) - 1.0, 0.0, 1.0);
}

highp vec3 rgb2hsv (highp vec3 c)
{
    highp vec3 h = hueAndExtremes (c);
    return vec3 (h.x, (h.z - h.y) / (h.z + 1.0e-10), h.z);
}

highp vec3 hsv2rgb (highp vec3 c) { return c.z * mix (vec3 (1.0), pureHue (c.x), c.y); }

highp vec3 rgb2hsl (highp vec3 c)
{
    highp vec3 h = hueAndExtremes (c);
    return vec3 (h.x, (h.z - h.y) / max (1.0 - abs (h.z + h.y - 1.0), 1.0e-10), (h.z + h.y) / 2.0);
}

highp vec3 hsl2rgb (highp vec3 hsl)
{
    highp float chroma = (1.0 - abs (2.0 * hsl.z - 1.0)) * hsl.y;
    return pureHue (hsl.x) * chroma + hsl.z - chroma / 2.0;
}

// (R, G, B, 1) times this is (R - Y, G - Y, B - Y, 1).
const highp mat4 rgbToYuv = mat4 (0.701, -0.587, -0.114, 0.0,
                                  -0.299, 0.413, -0.114, 0.0,
                                  -0.299, -0.587, 0.886, 0.0,
                                  0.0, 0.0, 0.0, 1.0);
