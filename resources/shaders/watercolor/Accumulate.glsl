#include "Source.glsl"

uniform highp sampler2D accumulateTexture;
uniform float perceivedColor, colorID;

// The regions so far, with this colour's brightness and ID in red and green, and its brightness in blue, where asked.
vec4 accumulated (bool inRedAndGreen, bool inBlue)
{
    vec3 old = swizzleIn (texture2D (accumulateTexture, v_texCoord)).rgb;
    return swizzleOut (vec4 (inRedAndGreen ? vec2 (perceivedColor, colorID) : old.rg, inBlue ? perceivedColor : old.b, 1.0));
}
