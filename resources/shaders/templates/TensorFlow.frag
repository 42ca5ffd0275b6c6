#include "Flow.glsl"
#include "Random.glsl"
uniform highp sampler2D tensors;
uniform float SIGMA, Scale;

float flowWeight (vec4 colourDifference, vec2 offset) { return similarity (colourDifference.rgb, SIGMA); }

void main() { gl_FragColor = meanBothWays (tensors, Scale, pixelRandom().x); }
