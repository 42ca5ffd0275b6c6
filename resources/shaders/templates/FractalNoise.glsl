#include "Tile.glsl"

uniform highp sampler2D permTexture;
uniform float seed, scale, strength, imageWidth, imageHeight;
uniform float weight1, weight2, weight3, weight4, weight5, weight6, weight7;

float slopeFrom (vec2 corner, vec2 point)
{
    vec2 gradient = texture2D (permTexture, (mod (corner, 256.0) + 0.5) / 256.0).rg * 255.0 / 64.0 - 1.0;
    return dot (gradient, point - corner);
}

float gradientNoise (vec2 point)
{
    vec2 cell = floor (point), f = point - cell;
    vec2 t = f * f * f * (f * (f * 6.0 - 15.0) + 10.0);
    return mix (mix (slopeFrom (cell, point), slopeFrom (cell + vec2 (1.0, 0.0), point), t.x),
                mix (slopeFrom (cell + vec2 (0.0, 1.0), point), slopeFrom (cell + 1.0, point), t.x), t.y);
}

// In -1 .. 1. A scale of 1 lays eight cells of the first octave along the picture; layers are unrelated to each other.
float fractalNoise (float layer)
{
    vec2 point = picturePixel() / max (imageWidth, imageHeight) * scale * 8.0;
    vec2 shift = mod ((seed + layer * 7.7 + 0.31) * vec2 (37.17, 59.43), 256.0);

    return weight1 * gradientNoise (point + shift) + weight2 * gradientNoise (point * 2.0 + shift * 2.0)
           + weight3 * gradientNoise (point * 4.0 + shift * 3.0) + weight4 * gradientNoise (point * 8.0 + shift * 4.0)
           + weight5 * gradientNoise (point * 16.0 + shift * 5.0) + weight6 * gradientNoise (point * 32.0 + shift * 6.0)
           + weight7 * gradientNoise (point * 64.0 + shift * 7.0);
}
