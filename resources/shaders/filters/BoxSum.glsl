// The weighted mean of the blurs: addTap for each tap, then tapMean.
precision highp float;

uniform highp sampler2D u_source;
vec4 tapSum = vec4 (0.0);

#ifdef ALPHA_AWARE
uniform float u_stepX, u_stepY; // one texel along the blur; the other one is 0

void addTexel (vec2 coord, float weight)
{
    vec4 texel = swizzleIn (texture2D (u_source, coord));
    tapSum += vec4 (texel.rgb, 1.0) * texel.a * weight;
}

// Between two texels the texture filter would mix their colours without regard to alpha.
void addTap (vec2 coord, float weight)
{
    vec2 texel = vec2 (u_stepX, u_stepY);
    float share = fract (dot (coord, sign (texel)) / (u_stepX + u_stepY) - 0.5);
    addTexel (coord - share * texel, weight * (1.0 - share));
    addTexel (coord + (1.0 - share) * texel, weight * share);
}

vec4 tapMean (vec2 centre, float totalWeight)
{
    float alpha = swizzleIn (texture2D (u_source, centre)).a;
    return alpha > 0.0 ? swizzleOut (vec4 (tapSum.rgb / tapSum.a, alpha)) : vec4 (0.0);
}
#else
void addTap (vec2 coord, float weight) { tapSum += texture2D (u_source, coord) * weight; }
vec4 tapMean (vec2 centre, float totalWeight) { return tapSum / totalWeight; }
#endif

void addPair (vec2 left, vec2 right, float weight)
{
    addTap (left, weight);
    addTap (right, weight);
}
