#include "Source.glsl"

varying vec2 v_texCoord2;
uniform highp sampler2D u_source2;

vec4 sharpened (vec3 intensities)
{
    vec4 sharp = sourceAt (v_texCoord);
    vec3 detail = sharp.rgb - swizzleIn (texture2D (u_source2, v_texCoord2)).rgb;
    return swizzleOut (clamp (vec4 (sharp.rgb + detail * intensities, sharp.a), 0.0, 1.0));
}
