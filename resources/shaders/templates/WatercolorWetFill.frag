#include "Wash.glsl"
uniform vec4 fillColor;

// A transparent wash: denser where the second outline lays a darker colour over it, thinner under a lighter one.
void main()
{
    vec4 region = sourceAt (v_texCoord);
    float density = 0.7 + 0.15 * perceivedColor + clamp (2.0 * (region.r - region.b), -0.25, 0.25);
    vec3 wash = pow (max (fillColor.rgb, 0.01), vec3 (density * fillColor.a * isInside (0.0, 0.0)));
    gl_FragColor = swizzleOut (vec4 (paintSoFar() * wash, 1.0));
}
