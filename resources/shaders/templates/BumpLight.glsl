// Lights the input by the slopes of the includer's heightAt, which takes the indices of a pixel of the tile.
#include "Tile.glsl"

uniform highp sampler2D bumpMapTexture;
uniform vec4 lightColor;
uniform vec3 lightNormal;
uniform vec2 bumpMapTextureResolution;
uniform float normalizedHeight, lightAdjuster, shadowAdjuster;

float heightAt (vec2 pixel);

float bumpTexel (vec2 index) { return swizzleIn (texture2D (bumpMapTexture, (index + 0.5) / bumpMapTextureResolution)).r; }

vec3 columnAt (float x, float y)
{
    return vec3 (heightAt (vec2 (x, max (y - 1.0, 0.0))), heightAt (vec2 (x, y)), heightAt (vec2 (x, min (y + 1.0, tileSize.y - 1.0))));
}

// The kernel spans this column and the next two, and narrows at the right edge.
vec4 bumpLit()
{
    vec2 pixel = tilePixel() - 0.5;
    float span = clamp (tileSize.x - pixel.x - 2.0, 0.0, 2.0);
    vec3 left = columnAt (pixel.x, pixel.y), right = columnAt (pixel.x + span, pixel.y);
    vec3 rows = left + columnAt (pixel.x + min (span, 1.0), pixel.y) + right;
    vec3 normal = normalize (vec3 (dot (left - right, vec3 (1.0)), rows.x - rows.z, normalizedHeight));

    float change = dot (normal, lightNormal) - lightNormal.z;
    change *= change > 0.0 ? lightAdjuster : shadowAdjuster;
    return swizzleOut (sourceAt (v_texCoord) + vec4 (lightColor.rgb * change, 0.0));
}
