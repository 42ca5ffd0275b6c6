#include "BilateralWindow.glsl"

vec3 tapWeight (float distanceSquared, vec4 difference) { return bilateralWeight (distanceSquared, difference.rgb); }

void main() { gl_FragColor = swizzleOut (vec4 (windowMean (sourceAt (v_texCoord)), 1.0)); }
