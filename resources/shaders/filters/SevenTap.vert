attribute vec4 position;
attribute vec2 a_texCoord;
uniform float u_stepX, u_stepY, blurSpread;
#include "SevenTaps.glsl"

void main()
{
    vec2 stride = vec2 (u_stepX, u_stepY) * blurSpread;
    gl_Position = position;
    TextCoordOut0 = a_texCoord - 3.0 * stride;
    TextCoordOut1 = a_texCoord - 2.0 * stride;
    TextCoordOut2 = a_texCoord - stride;
    TextCoordOut3 = a_texCoord;
    TextCoordOut4 = a_texCoord + stride;
    TextCoordOut5 = a_texCoord + 2.0 * stride;
    TextCoordOut6 = a_texCoord + 3.0 * stride;
}
