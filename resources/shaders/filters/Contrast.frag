#include "Source.glsl"
uniform float contrast;

void main()
{
    vec4 c = sourceAt (v_texCoord);
    gl_FragColor = swizzleOut (vec4 ((c.rgb - 0.5) * contrast + 0.5, c.a));
}
