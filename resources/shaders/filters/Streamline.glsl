// The guide holds a step for each pixel: x in alpha and y in red, around 0.5 and divided by 4.
#include "Tile.glsl"

uniform highp sampler2D tensorImageTexture;
uniform float gauss_prec;

vec2 stepAt (vec2 offset) { return (swizzleIn (texture2D (tensorImageTexture, guideCoord (offset))).ar - 0.5) * 4.0; }

// The mean colour along the steps, each turned; the colours' alpha at the start scales the length of the walk.
vec3 streamlineMean (highp sampler2D colours, mat2 turn)
{
    vec4 start = swizzleIn (texture2D (colours, v_texCoord));
    vec2 first = stepAt (vec2 (0.0)), offset = vec2 (0.0);
    float walkLength = max (gauss_prec * sqrt (0.000001 + dot (first, first)) * start.a, 1.0);
    vec4 sum = vec4 (0.0);

    for (float l = 0.0; l < float (HARD_CODED_LENGTH) && l < walkLength; l += 1.0)
    {
        sum += vec4 (swizzleIn (texture2D (colours, tileCoord (offset))).rgb, 1.0);
        offset += turn * stepAt (offset);
    }

    return sum.a > 0.0 ? sum.rgb / sum.a : start.rgb;
}
