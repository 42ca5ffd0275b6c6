// The unit vector along the edge, as x = red - blue and y = green - alpha; all 0 where there is no edge.
#include "Source.glsl"

void main()
{
    vec2 tensor = floor (sourceAt (v_texCoord).rg * 255.0 + 0.5) - 128.0;
    float angle = 0.5 * atan (tensor.y, tensor.x + 1.0e-6);
    vec2 along = vec2 (-sin (angle), cos (angle)) * step (0.5, length (tensor));

    // The sign has to flip somewhere: at a slant that edges seldom have.
    along *= dot (along, vec2 (0.8, 0.6)) < 0.0 ? -1.0 : 1.0;
    gl_FragColor = swizzleOut (max (vec4 (along, -along), 0.0));
}
