#include "FractalNoise.glsl"

void main() { gl_FragColor = swizzleOut (vec4 (vec3 (0.5 + fractalNoise (0.0)), 1.0)); }
