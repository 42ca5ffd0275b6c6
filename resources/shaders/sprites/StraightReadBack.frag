#include "Source.glsl"

void main()
{
    vec4 colour = texture2D (u_source, v_texCoord);
    gl_FragColor = colour.a > 0.0 ? swizzleOut (vec4 (colour.rgb / colour.a, colour.a)) : vec4 (0.0);
}
