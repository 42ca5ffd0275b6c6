#include "UnsharpMask.glsl"
uniform float intensity;

void main() { gl_FragColor = sharpened (vec3 (intensity)); }
