// Two wavy outlines of a region, in red and blue, from the two coarse noises, which the seed turns into each other.
#include "Roughen.glsl"

void main()
{
    vec2 noise = 0.5 + mat2 (cos (seed), sin (seed), -sin (seed), cos (seed)) * (noiseTexel().rb - 0.5);
    float mark = sourceAt (v_texCoord).r;
    gl_FragColor = swizzleOut (vec4 (cutAt (mark, noise.x - 0.1, 0.02), 0.0, cutAt (mark, noise.y, 0.02), 1.0));
}
