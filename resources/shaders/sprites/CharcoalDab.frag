#include "DabParts.glsl"

uniform vec2 canvasOffset;

vec4 paint (vec4 brush)
{
    vec4 colour = tinted (u_color, brush);
    colour.a *=
        min (grainAt (canvasOffset) * (0.1 + 0.9 * u_canvasTextureStrength) / 0.35, 1.0) * spillCoverage (u_color.rgb);
    return colour;
}

#include "DabMain.glsl"
