#include "BoxSum.glsl"
varying vec2 tapCenter, texelOffset;

void main()
{
    addTap (tapCenter, 0.2);
    addPair (tapCenter - texelOffset, tapCenter + texelOffset, 0.4);
    gl_FragColor = tapMean (tapCenter, 1.0);
}
