precision highp float;

varying vec2 v_texCoord;
#include "NineTaps.glsl"
uniform highp sampler2D u_source;
uniform mat3 convolutionMatrix;

vec4 row (vec3 weights, vec2 left, vec2 centre, vec2 right)
{
    return weights.x * texture2D (u_source, left) + weights.y * texture2D (u_source, centre)
           + weights.z * texture2D (u_source, right);
}

void main()
{
    gl_FragColor = row (convolutionMatrix[0], tapTopLeft, tapTop, tapTopRight)
                   + row (convolutionMatrix[1], tapLeft, v_texCoord, tapRight)
                   + row (convolutionMatrix[2], tapBottomLeft, tapBottom, tapBottomRight);
}
