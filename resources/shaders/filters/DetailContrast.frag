#include "Composite.glsl"
uniform float intensity;

void main()
{
    vec4 sharp = baseColour();
    gl_FragColor = swizzleOut (vec4 (sharp.rgb + (sharp.rgb - otherColour().rgb) * intensity, sharp.a));
}
