#include "Flow.glsl"
uniform highp sampler2D tensorImageTexture;

float flowWeight (vec4 colourDifference, vec2 offset) { return 1.0; }

void main() { gl_FragColor = meanBothWays (tensorImageTexture, DOC_SCALE, 0.0); }
