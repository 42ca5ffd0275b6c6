#include "Tile.glsl"
#include "Random.glsl"
uniform float diffuse;

void main() { gl_FragColor = texture2D (u_source, tileCoord (randomOffset (diffuse))); }
