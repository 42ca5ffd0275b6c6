#include "Source.glsl"
uniform float saturateAmount, contrastAmount, gammaAmount;
uniform vec3 CONVERSION_MATRIX;

void main()
{
    vec4 c = sourceAt (v_texCoord);
    vec3 saturated = mix (vec3 (dot (c.rgb, CONVERSION_MATRIX)), c.rgb, 1.0 + saturateAmount);
    vec3 contrasted = clamp ((saturated - 0.5) * contrastAmount + 0.5, 0.0, 1.0);
    gl_FragColor = swizzleOut (vec4 (pow (contrasted, vec3 (1.0 / max (gammaAmount, 0.01))), c.a));
}
