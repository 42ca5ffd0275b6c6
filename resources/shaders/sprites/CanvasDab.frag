#include "DabParts.glsl"

vec4 paint (vec4 brush)
{
    vec4 colour = tinted (u_color, brush);
    colour.a *= canvasCoverage (u_pos, u_canvasTextureStrength, 0.125);
    return colour;
}

#include "DabMain.glsl"
