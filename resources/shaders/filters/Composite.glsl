// The input is the base; the second picture is the guide.
#include "Tile.glsl"

uniform highp sampler2D srcImageTexture;
uniform float strength;

vec4 baseColour() { return sourceAt (v_texCoord); }
vec4 otherColour() { return swizzleIn (texture2D (srcImageTexture, guideCoord (vec2 (0.0)))); }

vec4 overlaid (vec4 b, vec4 o)
{
    vec3 blend = mix (2.0 * b.rgb * o.rgb, 1.0 - 2.0 * (1.0 - o.rgb) * (1.0 - b.rgb), step (0.5, b.rgb));
    return mix (b, vec4 (blend, b.a), strength);
}
