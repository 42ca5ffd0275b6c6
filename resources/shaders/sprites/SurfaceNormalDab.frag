#include "DabParts.glsl"
#include "PaintLight.glsl"

uniform highp sampler2D u_normalTexture;
uniform vec2 u_brush_tex_resolution;

vec4 tap (float x, float y) { return texture2D (u_normalTexture, tex_coord + vec2 (x, y) / u_brush_tex_resolution); }

vec4 paint (vec4 brush)
{
    vec4 smoothed = 0.2 * tap (0.0, 0.0) + 0.123 * (tap (-1.0, 0.0) + tap (1.0, 0.0) + tap (0.0, -1.0) + tap (0.0, 1.0))
                    + 0.077 * (tap (-1.0, -1.0) + tap (1.0, -1.0) + tap (-1.0, 1.0) + tap (1.0, 1.0));
    float f = facing (normalFrom (smoothed));
    return shadePixel (mixedPaint (brush, 1.0 - luminance (brush), 0.25), f, shadowShare (f), smoothed.a * u_options.g);
}

#include "DabMain.glsl"
