#include "FractalNoise.glsl"

void main() { gl_FragColor = swizzleOut (sourceAt (v_texCoord) + vec4 (vec3 (fractalNoise (0.0) * strength), 0.0)); }
