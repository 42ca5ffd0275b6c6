// The weighted mean of the blurs: addTap for each tap, then tapMean.
precision highp float;

uniform highp sampler2D u_source;
vec4 tapSum = vec4 (0.0);

#ifdef ALPHA_AWARE
vec4 deMultiplyAlpha (vec4 c) { return c.a > 0.0 ? vec4 (c.rgb / c.a, c.a) : vec4 (0.0); }
vec4 preMultiplyAlpha (vec4 c) { return vec4 (c.rgb * c.a, c.a); }

void addTap (vec2 coord, float weight)
{
    vec4 tap = deMultiplyAlpha (swizzleIn (texture2D (u_source, coord)));
    tapSum += vec4 (tap.rgb, 1.0) * tap.a * weight;
}

vec4 tapMean (vec2 centre, float totalWeight)
{
    float alpha = swizzleIn (texture2D (u_source, centre)).a;
    return tapSum.a > 0.0 ? swizzleOut (preMultiplyAlpha (vec4 (tapSum.rgb / tapSum.a, alpha))) : vec4 (0.0);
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
