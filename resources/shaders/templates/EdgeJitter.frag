#include "Tile.glsl"
#include "Random.glsl"
uniform highp sampler2D edgeMap;
uniform float jitterRadius, edgeDifference;

// Nothing is fetched from where the edge map differs by more than edgeDifference.
void main()
{
    float edge = swizzleIn (texture2D (edgeMap, v_texCoord)).r;
    vec2 from = tileCoord (randomOffset (jitterRadius * (1.0 - edge)));
    bool isAlike = abs (swizzleIn (texture2D (edgeMap, from)).r - edge) <= edgeDifference;
    gl_FragColor = texture2D (u_source, isAlike ? from : v_texCoord);
}
