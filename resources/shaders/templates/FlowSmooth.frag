#include "FlowPass.glsl"

float flowWeight (vec4 colourDifference, vec2 offset) { return 1.0; }

void main() { gl_FragColor = flowPass(); }
