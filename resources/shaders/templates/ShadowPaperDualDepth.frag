#include "DepthMarch.glsl"
uniform float depthClosenessCheck, closenessAccuracy;

float distanceTo (vec2 depths, float ray) { return min (abs (ray - depths.x), abs (ray - depths.y)); }

// Two thin sheets: the ray passes under them, and is stopped where it comes close to one that it did not start from.
bool meetsSheet()
{
    vec2 start = depthsAt (v_texCoord);

    for (float i = 1.0; i <= mostSteps; i += 1.0)
    {
        vec2 coord = coordAfter (i);
        float ray = start.x + i * depthScaler;

        if (ray > maxDepth + 0.5 * depthScaler || ! isOnPlane (coord))
            return false;

        if (distanceTo (depthsAt (coord), ray) <= depthClosenessCheck
            && distanceTo (start, ray) > depthClosenessCheck * closenessAccuracy)
            return ray - minDepth > depthClosenessCheck;
    }

    return false;
}

void main() { gl_FragColor = shadowColour (meetsSheet()); }
