// A ray runs from this pixel towards the light and rises by depthScaler with each step. Red is 1 in the shadow.
#include "Tile.glsl"

uniform highp sampler2D depthImageTexture;
uniform float minDepth, maxDepth, depthScaler, shadowDisplaceX, shadowDisplaceY;

// Without a length of its own, the march lasts until the ray is above everything.
const float mostSteps = float (HARD_CODED_LENGTH) > 0.0 ? float (HARD_CODED_LENGTH) : 256.0;

// The last pixel that the ray has reached, alike on all sides.
vec2 coordAfter (float steps)
{
    vec2 offset = steps * vec2 (shadowDisplaceX, shadowDisplaceY);
    return tileCoord (sign (offset) * floor (abs (offset) + 0.001));
}

bool isOnPlane (vec2 coord) { return coord == clamp (coord, 0.0, 1.0); }
vec2 depthsAt (vec2 coord) { return swizzleIn (texture2D (depthImageTexture, coord)).rg; }
vec4 shadowColour (bool isShadowed) { return swizzleOut (vec4 (isShadowed ? 1.0 : 0.0, 0.0, 0.0, 1.0)); }

// For a relief that is solid below its surface.
bool meetsRelief()
{
    float start = depthsAt (v_texCoord).x;

    for (float i = 1.0; i <= mostSteps; i += 1.0)
    {
        vec2 coord = coordAfter (i);
        float ray = start + i * depthScaler;

        if (ray > maxDepth || ! isOnPlane (coord))
            return false;

        if (ray <= depthsAt (coord).x)
            return true;
    }

    return false;
}
