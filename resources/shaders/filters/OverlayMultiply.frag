#include "Composite.glsl"

void main()
{
    vec4 b = baseColour(), o = otherColour();
    gl_FragColor = swizzleOut (mix (b, overlaid (b, o) * o, strength));
}
