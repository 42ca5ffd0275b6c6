#include "UnsharpMask.glsl"
uniform float intensityRed, intensityGreen, intensityBlue;

void main() { gl_FragColor = sharpened (vec3 (intensityRed, intensityGreen, intensityBlue)); }
