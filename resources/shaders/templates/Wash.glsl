// The input holds the regions: brightness, colour ID, and the brightness by the second outline.
#include "Tile.glsl"

uniform highp sampler2D accumulateWetTexture;
uniform float colorID, perceivedColor;

float isInside (float x, float y) { return abs (sourceAt (tileCoord (vec2 (x, y))).g - colorID) < 0.002 ? 1.0 : 0.0; }
vec3 paintSoFar() { return swizzleIn (texture2D (accumulateWetTexture, v_texCoord)).rgb; }
