// The weights 1 2 1 in both directions, from the pixel's four corners.
#include "Tile.glsl"

vec4 corner (float x, float y) { return texture2D (u_source, tileCoord (vec2 (x, y))); }

void main() { gl_FragColor = (corner (-0.5, -0.5) + corner (0.5, -0.5) + corner (-0.5, 0.5) + corner (0.5, 0.5)) / 4.0; }
