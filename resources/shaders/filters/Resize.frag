#include "Tile.glsl"
uniform highp sampler2D srcImageTexture;

// The nudge decides for the later texel where the nearest one is asked for between two.
void main() { gl_FragColor = texture2D (srcImageTexture, guideCoord (vec2 (0.0)) + 0.001 / guideSize); }
