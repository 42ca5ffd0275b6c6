#include "PaintFlow.glsl"

uniform float u_bleed, u_bleedInvSigma;

// The weighted colours along the flow line in one direction, and the sum of their weights.
vec4 gather (vec3 own, float direction)
{
    vec2 scale = texel() * u_docScale * (0.75 + u_bleed * 0.75) * direction;
    vec2 place = v_texCoord, stride = flowAt (place, vec2 (1.0, 0.0)) * scale;
    vec4 sum = vec4 (0.0);

    for (int i = 0; i < 12; ++i)
    {
        place += stride;
        vec4 paint = paintAt (place);
        float likeness = 1.0 - min (colourDistance (straight (paint), own) * u_bleedInvSigma, 1.0);
        sum += vec4 (straight (paint), 1.0) * coverageOf (paint) * likeness;

        vec2 next = flowAt (place, vec2 (1.0, 0.0)) * scale;
        stride = next * sign (agreement (stride, next));
    }

    return sum;
}

void main()
{
    vec4 centre = paintAt (v_texCoord);
    float strength = u_bleed * smoothstep (0.2, 0.9, centre.a);

    if (strength >= 0.004)
    {
        vec3 own = straight (centre);
        vec4 sum = vec4 (own, 1.0) + gather (own, 1.0) + gather (own, -1.0);
        centre.rgb = mix (own, sum.rgb / sum.a, strength) * centre.a;
    }

    gl_FragColor = swizzleOut (centre);
}
