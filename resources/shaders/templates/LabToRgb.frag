#include "Lab.glsl"

void main()
{
    vec4 c = sourceAt (v_texCoord);
    vec3 lab = c.rgb * labScale - labOffset;
    vec3 f = (lab.x + 16.0) / 116.0 + vec3 (lab.y / 500.0, 0.0, -lab.z / 200.0);
    vec3 xyz = whitePoint * mix ((f - 16.0 / 116.0) / 7.787037, f * f * f, step (0.206897, f));
    vec3 linear = xyz * mat3 (3.2406, -1.5372, -0.4986, -0.9689, 1.8758, 0.0415, 0.0557, -0.2040, 1.0570);

    linear -= min (0.0, min (linear.r, min (linear.g, linear.b))); // white is added to what lies outside the gamut
    vec3 rgb = mix (12.92 * linear, 1.055 * pow (linear, vec3 (1.0 / 2.4)) - 0.055, step (0.0031307, linear));
    gl_FragColor = swizzleOut (vec4 (rgb, c.a));
}
