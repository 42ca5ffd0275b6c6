// Flow.glsl for filters of several passes.
#include "Flow.glsl"
uniform highp sampler2D tensorImageTexture;
uniform highp int filterPass;

// Strides of whole pixels lead every pass to the same raster, which shows as a comb. So each starts elsewhere between two
// samples.
vec4 flowPass()
{
    float phase = DOC_SCALE > 1.0 ? fract (0.3 * float (filterPass)) : 0.0;
    return meanBothWays (tensorImageTexture, DOC_SCALE, phase);
}
