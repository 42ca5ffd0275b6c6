#include "Flow.glsl"
uniform highp sampler2D tensorImageTexture;
uniform int filterPass;

float flowWeight (vec4 colourDifference, vec2 offset) { return 1.0; }

// Every other pass samples between the places of the last, which would otherwise show as a comb.
void main() { gl_FragColor = meanBothWays (tensorImageTexture, DOC_SCALE, 0.5 * mod (float (filterPass), 2.0)); }
