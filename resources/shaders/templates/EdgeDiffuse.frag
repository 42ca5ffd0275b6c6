#include "Tile.glsl"
#include "Random.glsl"
uniform highp sampler2D edgeMap;
uniform float diffuseRadius;

void main()
{
    float edge = swizzleIn (texture2D (edgeMap, v_texCoord)).r;
    gl_FragColor = texture2D (u_source, tileCoord (randomOffset (diffuseRadius * (1.0 - edge))));
}
