#include "DabParts.glsl"
#include "Dither.glsl"

uniform highp sampler2D u_normalTexture;
uniform float u_docScale;

// How loaded the brush was, the groove of its bristles, and a number of the dab's own.
void main()
{
    vec4 brush = texture2D (u_brushTexture, tex_coord);
    vec2 slope = texture2D (u_normalTexture, tex_coord).rg * 2.0 - 1.0;
    gl_FragColor = vec4 (brush.r * 0.85 + length (slope) * 0.15, 0.5 + (slope.x + slope.y) * 0.25,
                         hash2 (floor (u_pos / u_docScale * 0.25)), brush.a * u_opacity);
}
