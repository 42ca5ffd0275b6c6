#include "PaintFingers.glsl"

uniform highp sampler2D u_fieldTexture; // normals or heights
uniform float u_amount, u_reliefDrag, u_furrow, u_isNormalMap;

vec4 melted (vec4 centre, vec2 flow)
{
    vec2 stride = across (flow) * u_docScale * 1.5 * texel();
    vec4 sum = centre;
    float count = 1.0;

    for (float i = -4.0; i <= 4.0; ++i)
    {
        vec2 place = v_texCoord + stride * i;
        float match = i == 0.0 ? 0.0 : smoothstep (0.70, 0.92, abs (dot (flow, flowAt (place, flow))));
        sum += texture2D (u_fieldTexture, place) * match;
        count += match;
    }

    return sum / count;
}

float grooveHere (vec2 flow)
{
    vec4 stripe = stripeHere();
    return u_hasBrushPattern > 0.5 ? brushPatternAt (v_texCoord, flow).g - 0.5
                                   : 0.5 * (stripe.g - 0.5) + 0.25 * sin (stripe.r * 60.0);
}

void main()
{
    vec4 field = texture2D (u_fieldTexture, v_texCoord), gating = gatingAt (v_texCoord);
    vec2 flow = flowAt (v_texCoord, vec2 (1.0, 0.0));
    float gate =
        u_hasGating > 0.5 ? smoothstep (0.12, 0.45, gating.r) * (1.0 - smoothstep (0.55, 0.85, gating.g)) : 1.0;

    if (u_amount * gate >= 0.004)
        field = mix (field, melted (field, flow), u_amount * gate);

    if (u_reliefDrag * gate >= 0.004 && hasFingers())
    {
        Finger finger = fingerHere (flow);
        float drag = u_reliefDrag * gate * finger.weight;
        field.rgb = mix (field.rgb, texture2D (u_fieldTexture, finger.end).rgb, min (drag, 0.9));

        if (u_isNormalMap > 0.5)
            field.xy += flow * grooveHere (flow) * u_furrow * drag * 0.5;
    }

    gl_FragColor = field;
}
