#include "FractalNoise.glsl"

void main()
{
    vec3 noise = vec3 (fractalNoise (0.0), fractalNoise (1.0), fractalNoise (2.0));
    gl_FragColor = swizzleOut (sourceAt (v_texCoord) + vec4 (noise * strength, 0.0));
}
