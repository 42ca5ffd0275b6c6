// Means along the lines of a field that TensorsAngle has made and that is the guide. The includer's flowWeight weighs
// the colour at an offset from this pixel.
#include "Tile.glsl"

float flowWeight (vec4 colourDifference, vec2 offset);

// The direction nearest to the heading, or the heading where the field has none. Sizes and slant are read apart, so
// that a blend of two opposite vectors still gives their line.
vec2 flowAt (highp sampler2D field, vec2 offset, vec2 heading)
{
    vec4 coded = swizzleIn (texture2D (field, guideCoord (offset)));
    vec2 signedFlow = coded.rg - coded.ba;
    vec2 flow = (coded.rg + coded.ba) * vec2 (1.0, signedFlow.x * signedFlow.y > 0.0 ? 1.0 : -1.0);
    return length (flow) < 0.1 ? heading : normalize (flow) * (dot (flow, heading) < 0.0 ? -1.0 : 1.0);
}

vec4 flowSum = vec4 (0.0);
float flowTotal = 0.0;

// Strides are in pixels; the first is shortened by the share "phase".
void walkFlow (highp sampler2D field, vec2 heading, float stride, float phase)
{
    vec4 centre = sourceAt (v_texCoord);
    vec2 offset = -heading * stride * phase;

    for (int i = 0; i < int (HARD_CODED_LENGTH); ++i)
    {
        offset += heading * stride;
        vec4 colour = sourceAt (tileCoord (offset));
        float weight = flowWeight (colour - centre, offset);
        flowSum += colour * weight;
        flowTotal += weight;
        heading = flowAt (field, offset, heading);
    }
}

vec4 flowMean() { return (flowSum + sourceAt (v_texCoord)) / (flowTotal + 1.0); }

vec4 meanBothWays (highp sampler2D field, float stride, float phase)
{
    vec2 heading = flowAt (field, vec2 (0.0), vec2 (0.0));
    walkFlow (field, heading, stride, phase);
    walkFlow (field, -heading, stride, phase);
    return swizzleOut (flowMean());
}

float similarity (vec3 difference, float sigma) { return exp (-dot (difference, difference) / (6.0 * sigma * sigma + 1.0e-8)); }
