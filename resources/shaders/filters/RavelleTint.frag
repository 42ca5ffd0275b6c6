#include "Composite.glsl"

void main()
{
    vec4 b = baseColour(), o = otherColour();
    float lightness = (b.r + b.g + b.b) / 3.0;
    vec3 tint = mix (o.rgb, vec3 (step (0.5, lightness)), abs (2.0 * lightness - 1.0));
    gl_FragColor = swizzleOut (vec4 (mix (b.rgb, tint, o.a * strength), b.a + 1.0 - o.a));
}
