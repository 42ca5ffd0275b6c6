// The input may be one tile of a picture. Positions are worked out in pixels and kept on the grid of the texture
// filter, so that a pixel comes out the same in whichever tile it lies.
#include "Source.glsl"

uniform vec2 tileSize, tileOrigin, pictureSize;

// The guide is a second picture, of any size, that is stretched over the whole first one. Its texture is a tile too.
uniform vec2 guideSize, guideOrigin, guideRatio;

vec2 onFilterGrid (vec2 pixels) { return floor (pixels * 256.0 + 0.5) / 256.0; }

// The centre of this fragment's pixel.
vec2 tilePixel() { return floor (v_texCoord * tileSize) + 0.5; }
vec2 picturePixel() { return tileOrigin + tilePixel(); }

// Texture coordinates at an offset from there, in the picture's pixels.
vec2 tileCoord (vec2 offset) { return (tilePixel() + onFilterGrid (offset)) / tileSize; }

vec2 guideCoord (vec2 offset)
{
    return (onFilterGrid ((picturePixel() + offset) * guideRatio) - guideOrigin) / guideSize;
}
