attribute vec4 position;
attribute vec4 a_texCoord;
uniform float u_stepX, u_stepY;
#include "BoxTaps.glsl"

// Each tap lies between two texels, so that the texture filter averages them.
void placeTaps (vec2 texel)
{
    gl_Position = position;
    tapCenter = a_texCoord.xy;
    tapLeft1 = tapCenter - 1.5 * texel;  tapRight1 = tapCenter + 1.5 * texel;
    tapLeft2 = tapCenter - 3.5 * texel;  tapRight2 = tapCenter + 3.5 * texel;
    tapLeft3 = tapCenter - 5.5 * texel;  tapRight3 = tapCenter + 5.5 * texel;
    tapLeft4 = tapCenter - 7.5 * texel;  tapRight4 = tapCenter + 7.5 * texel;
    tapLeft5 = tapCenter - 9.5 * texel;  tapRight5 = tapCenter + 9.5 * texel;
    tapLeft6 = tapCenter - 11.5 * texel; tapRight6 = tapCenter + 11.5 * texel;
}
