// The mean of 26 x 26 taps, each between four texels, by the includer's tapWeight.
#include "Bilateral.glsl"
uniform float texelWidth, texelHeight;

vec3 tapWeight (float distanceSquared, vec4 difference);

vec3 windowMean (vec4 centre)
{
    vec3 sum = vec3 (0.0), total = vec3 (0.0);

    for (float j = -12.5; j < 13.0; j += 1.0)
    {
        for (float i = -12.5; i < 13.0; i += 1.0)
        {
            vec4 tap = sourceAt (v_texCoord + vec2 (i * texelWidth, j * texelHeight) * blurMultiply);
            vec3 weight = tapWeight (i * i + j * j, centre - tap);
            sum += weight * tap.rgb;
            total += weight;
        }
    }

    return bilateralMean (sum, total, centre.rgb);
}
