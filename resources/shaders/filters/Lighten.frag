#include "Composite.glsl"

void main()
{
    vec4 o = otherColour();
    gl_FragColor = swizzleOut (mix (vec4 (max (baseColour().rgb, o.rgb * strength), o.a), o, 1.0 - o.a));
}
