#include "PlaceBoxTaps.glsl"
uniform float blurSpread, angle;
uniform vec2 texelSize;

// Turned in texels, since texture coordinates have another scale on each axis.
void main()
{
    mat2 turn = mat2 (cos (angle), sin (angle), -sin (angle), cos (angle));
    placeTaps ((vec2 (u_stepX, u_stepY) / texelSize * blurSpread) * turn * texelSize);
}
