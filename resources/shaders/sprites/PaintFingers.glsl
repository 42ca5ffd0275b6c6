// Fingers that pull paint across the flow. They follow the pattern of the brush where there is one, else the stripes.
#include "PaintFlow.glsl"
#include "Dither.glsl"

uniform highp sampler2D u_gatingTexture, u_stripeTexture, u_brushPattern;
uniform float u_hasGating, u_hasStripe, u_hasBrushPattern, u_crossBleed, u_streak;
uniform float u_patternWidth, u_patternParticipationBoost, u_patternReachBoost, u_patternOverlapRelaxation;

struct Finger
{
    float share;  // how far this pixel takes part in it
    float weight; // the same with the finger's opacity, and less for one that was stopped at once
    vec2 end, middle;
};

bool hasFingers() { return u_hasStripe > 0.5 || u_hasBrushPattern > 0.5; }
vec4 gatingAt (vec2 place) { return swizzleIn (texture2D (u_gatingTexture, place)); }
vec4 stripeHere() { return swizzleIn (texture2D (u_stripeTexture, v_texCoord)); }

vec4 brushPatternAt (vec2 place, vec2 flow)
{
    vec2 offset = flow * texel() * u_docScale * (0.25 + 1.75 * u_patternWidth);
    vec4 p = 0.5 * texture2D (u_brushPattern, place)
             + 0.25 * (texture2D (u_brushPattern, place - offset) + texture2D (u_brushPattern, place + offset));
    return vec4 (p.rgb / max (p.a, 0.001), p.a);
}

// The place within the finger, its side, the factor of its length, and its opacity.
vec4 fingerParams (vec4 stripe, vec2 pixel)
{
    float phase = stripe.r * 3.0;
    return vec4 (clamp (fract (phase) + (hash1 (dot (pixel, vec2 (0.9898, 0.7873))) - 0.5) * 0.16, 0.0, 1.0),
                 mod (floor (phase), 2.0) < 0.5 ? -1.0 : 1.0, mix (0.9, 0.35 + 1.3 * stripe.b, u_streak),
                 mix (1.0, 0.55 + 0.6 * fract (stripe.b * 4.73), u_streak * 0.8));
}

vec4 pullParams (vec4 stripe, vec2 flow)
{
    if (u_hasBrushPattern < 0.5)
        return fingerParams (stripe, v_texCoord / texel());

    vec4 p = brushPatternAt (v_texCoord, flow);
    float strictness = 1.0 - u_patternOverlapRelaxation;
    return vec4 (min (smoothstep (0.15 + 0.2 * u_streak, 0.85, p.r) * (1.0 + u_patternParticipationBoost), 1.0),
                 p.b < 0.5 ? -1.0 : 1.0,
                 (0.35 + 0.8 * p.r + (p.b - 0.5) * (0.2 + 0.4 * u_streak)) * (1.0 + u_patternReachBoost),
                 smoothstep (0.03 * strictness, 0.18 * strictness, abs (p.b - 0.5)) * smoothstep (0.08, 0.6, p.a));
}

float pullParticipation (vec4 stripe, vec4 params)
{
    return u_hasBrushPattern > 0.5 ? smoothstep (0.0, 0.25, params.x - (1.0 - u_crossBleed) * 0.6)
                                   : step (fract (stripe.b * 5.13), 0.25 + 0.75 * u_crossBleed);
}

float pullCore (vec4 params)
{
    float feather = 0.10 + 0.22 * u_streak;
    return u_hasBrushPattern > 0.5
               ? params.x
               : smoothstep (0.0, feather, params.x) * (1.0 - smoothstep (1.0 - feather, 1.0, params.x));
}

// Six steps across the flow, which end where the flow turns or an edge lies. Returns how many were made.
float fingerMarch (vec2 flow, float side, float stepPx, out vec2 end, out vec2 middle)
{
    vec2 direction = across (flow) * side;
    float travel = 0.0;
    end = middle = v_texCoord;

    for (int i = 0; i < 6; ++i)
    {
        vec2 next = end + direction * stepPx * texel(), flowThere = flowAt (next, flow);

        if (abs (dot (flow, flowThere)) < 0.55 || (u_hasGating > 0.5 && gatingAt (next).g >= 0.80))
            break;

        end = next;
        middle = i <= 2 ? next : middle;
        ++travel;

        vec2 onward = across (flowThere) * side;
        direction = agreement (direction, onward) < 0.0 ? -onward : onward;
    }

    return travel;
}

Finger fingerHere (vec2 flow)
{
    vec4 stripe = stripeHere(), params = pullParams (stripe, flow);
    Finger finger;
    float travel = fingerMarch (flow, params.y, (4.0 + 14.0 * u_crossBleed) * u_docScale * params.z / 6.0, finger.end,
                                finger.middle);
    finger.share = pullParticipation (stripe, params) * pullCore (params);
    finger.weight = finger.share * params.w * smoothstep (0.5, 2.0, travel);
    return finger;
}
