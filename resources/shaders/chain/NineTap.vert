attribute vec4 position;
attribute vec4 a_texCoord;
uniform float texelWidth, texelHeight;
varying vec2 v_texCoord;
#include "NineTaps.glsl"

void main()
{
    vec2 across = vec2 (texelWidth, 0.0);
    vec2 down = vec2 (0.0, texelHeight);

    gl_Position = position;
    v_texCoord = a_texCoord.xy;
    tapLeft = v_texCoord - across;
    tapRight = v_texCoord + across;
    tapTop = v_texCoord - down;
    tapTopLeft = tapTop - across;
    tapTopRight = tapTop + across;
    tapBottom = v_texCoord + down;
    tapBottomLeft = tapBottom - across;
    tapBottomRight = tapBottom + across;
}
