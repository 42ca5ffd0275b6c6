#include "BilateralWindow.glsl"

vec3 tapWeight (float distanceSquared, vec4 difference)
{
    const float domainSigma = 10.0;
    float range = difference.a / range_sigma;
    return vec3 (exp (-0.5 * (range * range + distanceSquared / (domainSigma * domainSigma))));
}

void main()
{
    vec4 centre = sourceAt (v_texCoord);
    gl_FragColor = swizzleOut (vec4 (min (windowMean (centre), centre.rgb), centre.a));
}
