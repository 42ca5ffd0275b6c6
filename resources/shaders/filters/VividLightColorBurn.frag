#include "Composite.glsl"

void main()
{
    const float leastDivisor = 1.0 / 512.0;
    vec4 b = baseColour(), o = otherColour();
    vec3 burnt = 1.0 - (1.0 - b.rgb) / max (2.0 * o.rgb, leastDivisor);
    vec3 dodged = b.rgb / max (2.0 - 2.0 * o.rgb, leastDivisor);
    vec4 vivid = mix (b, vec4 (mix (burnt, dodged, step (0.5, o.rgb)), b.a), strength);
    gl_FragColor = swizzleOut (mix (b, 1.0 - (1.0 - vivid) / max (o, leastDivisor), strength));
}
