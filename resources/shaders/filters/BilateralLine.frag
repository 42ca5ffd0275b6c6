#include "Bilateral.glsl"
uniform float u_stepX, u_stepY;

void main()
{
    vec3 centre = sourceAt (v_texCoord).rgb, sum = vec3 (0.0), total = vec3 (0.0);

    for (float i = -radius; i <= radius; i += 1.0)
    {
        vec3 tap = sourceAt (v_texCoord + i * blurMultiply * vec2 (u_stepX, u_stepY)).rgb;
        vec3 weight = bilateralWeight (i * i, centre - tap);
        sum += weight * tap;
        total += weight;
    }

    gl_FragColor = swizzleOut (vec4 (bilateralMean (sum, total, centre), 1.0));
}
