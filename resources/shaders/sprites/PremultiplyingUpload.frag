#include "Source.glsl"

void main()
{
    vec4 colour = sourceAt (v_texCoord);
    gl_FragColor = vec4 (colour.rgb * colour.a, colour.a);
}
