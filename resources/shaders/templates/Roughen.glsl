// A blurred mark is cut where it passes the noise, whose texture lies over the tile.
#include "Tile.glsl"
#include "Random.glsl"

uniform highp sampler2D noiseMapSource;
uniform float scale;

vec3 noiseTexel() { return swizzleIn (texture2D (noiseMapSource, v_texCoord)).rgb; }

// The seed adds a little grain. Whatever the noise, the mark's inside stays in and its outside out.
float cutAt (float mark, float noise, float softness)
{
    float threshold = clamp (0.5 + (noise - 0.5) * scale + (pixelRandom().x - 0.5) * 0.03, 0.1, 0.9);
    return smoothstep (threshold - softness, threshold + softness, mark);
}

vec4 greyCutAt (float noise, float softness) { return swizzleOut (vec4 (vec3 (cutAt (sourceAt (v_texCoord).r, noise, softness)), 1.0)); }
