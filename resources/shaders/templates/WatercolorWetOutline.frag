#include "Wash.glsl"
uniform vec4 outlineColor;

// Pigment gathers at the rim of a wash as it dries.
void main()
{
    float around = isInside (-1.0, 0.0) + isInside (1.0, 0.0) + isInside (0.0, -1.0) + isInside (0.0, 1.0)
                   + isInside (-2.0, -2.0) + isInside (2.0, -2.0) + isInside (-2.0, 2.0) + isInside (2.0, 2.0);
    float rim = isInside (0.0, 0.0) * min ((8.0 - around) / 3.0, 1.0);
    float density = rim * outlineColor.a * (0.3 + 0.4 * perceivedColor);
    gl_FragColor = swizzleOut (vec4 (paintSoFar() * pow (max (outlineColor.rgb, 0.01), vec3 (density)), 1.0));
}
