#include "Source.glsl"

uniform float radius, blurMultiply, range_sigma;

// For each channel; the Gaussians' constant factors cancel in the mean.
vec3 bilateralWeight (float distanceSquared, vec3 difference)
{
    const float domainSigma = 18.0;
    return exp (-distanceSquared / (2.0 * domainSigma * domainSigma) - difference * difference / (range_sigma * range_sigma));
}

// Where all taps differ so much that no weight is left, the pixel stays.
vec3 bilateralMean (vec3 sum, vec3 total, vec3 centre)
{
    const float leastWeight = 1.0e-30;
    return (sum + centre * leastWeight) / (total + leastWeight);
}
