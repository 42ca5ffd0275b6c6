#include "PlaceBoxTaps.glsl"
uniform float blurSpread;

void main() { placeTaps (vec2 (u_stepX, u_stepY) * blurSpread); }
