#include "Lab.glsl"

void main()
{
    vec4 c = sourceAt (v_texCoord);
    vec3 linear = mix (c.rgb / 12.92, pow ((c.rgb + 0.055) / 1.055, vec3 (2.4)), step (0.04045, c.rgb));
    vec3 xyz = linear * mat3 (0.412396, 0.357583, 0.180493, 0.212586, 0.715170, 0.072200, 0.019297, 0.119184, 0.950497) / whitePoint;
    vec3 f = mix (7.787037 * xyz + 16.0 / 116.0, pow (xyz, vec3 (1.0 / 3.0)), step (0.008856, xyz));
    vec3 lab = vec3 (116.0 * f.y - 16.0, 500.0 * (f.x - f.y), 200.0 * (f.y - f.z));
    gl_FragColor = swizzleOut (vec4 ((lab + labOffset) / labScale, c.a));
}
