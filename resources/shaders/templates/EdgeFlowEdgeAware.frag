#include "Flow.glsl"
uniform highp sampler2D tensorImageTexture, edgeMap;
uniform float SIGMA;

float flowWeight (vec4 colourDifference, vec2 offset)
{
    return similarity (colourDifference.rgb, SIGMA) * (1.0 - swizzleIn (texture2D (edgeMap, tileCoord (offset))).r);
}

void main() { gl_FragColor = meanBothWays (tensorImageTexture, DOC_SCALE, 0.0); }
