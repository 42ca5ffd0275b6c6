#include "Source.glsl"
uniform float colorID;

void main() { gl_FragColor = swizzleOut (vec4 (vec3 (abs (sourceAt (v_texCoord).a - colorID) < 0.0025 ? 1.0 : 0.0), 1.0)); }
