#include "PlaceBoxTaps.glsl"
uniform float blurSize;

void main() { placeTaps (vec2 (u_stepX, u_stepY) * blurSize); }
