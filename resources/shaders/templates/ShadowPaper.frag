#include "DepthMarch.glsl"

void main() { gl_FragColor = shadowColour (meetsRelief()); }
