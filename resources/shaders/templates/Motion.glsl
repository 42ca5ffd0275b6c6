#include "Source.glsl"
uniform float u_stepX, u_stepY, cosa, sina;

// The mean by alpha along the line, with a weight for each of its two sides. The last tap loses the share "fade".
vec4 smeared (float forward, float backward, float fade)
{
    const float taps = max (floor (float (HARD_CODED_LENGTH)), 1.0);
    vec2 stride = vec2 (cosa * u_stepX, -sina * u_stepY);
    vec4 sum = vec4 (0.0);
    float total = 0.0;

    for (float i = 0.0; i < taps; i += 1.0)
    {
        vec4 ahead = sourceAt (v_texCoord + i * stride), behind = sourceAt (v_texCoord - i * stride);
        vec2 weights = vec2 (forward, backward) * (1.0 - fade * i / taps);
        sum += vec4 (ahead.rgb, 1.0) * ahead.a * weights.x + vec4 (behind.rgb, 1.0) * behind.a * weights.y;
        total += weights.x + weights.y;
    }

    return swizzleOut (vec4 (sum.a > 0.0 ? sum.rgb / sum.a : sourceAt (v_texCoord).rgb, sum.a / total));
}
