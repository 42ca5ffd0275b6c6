#include "FlowPass.glsl"
uniform highp sampler2D edgeMap;
uniform float SIGMA;

float flowWeight (vec4 colourDifference, vec2 offset)
{
    return similarity (colourDifference.rgb, SIGMA) * (1.0 - swizzleIn (texture2D (edgeMap, tileCoord (offset))).r);
}

void main() { gl_FragColor = flowPass(); }
