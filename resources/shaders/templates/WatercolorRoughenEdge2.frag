// The fine noise frays both outlines.
#include "Roughen.glsl"

void main()
{
    vec4 mark = sourceAt (v_texCoord);
    float noise = noiseTexel().g;
    gl_FragColor = swizzleOut (vec4 (cutAt (mark.r, noise, 0.02), 0.0, cutAt (mark.b, noise, 0.02), 1.0));
}
