// A little paint creeps along the flow, to and fro with the passes, as far as the regions are of like brightness.
#include "Flow.glsl"

uniform highp sampler2D tensorImageTexture, regionTexture;
uniform float DOC_SCALE;
uniform float SIGMA, diffusionShare;
uniform int filterPass;

float brightnessAt (vec2 coord) { return swizzleIn (texture2D (regionTexture, coord)).r; }

float flowWeight (vec4 colourDifference, vec2 offset)
{
    return similarity (vec3 (brightnessAt (tileCoord (offset)) - brightnessAt (v_texCoord)), SIGMA);
}

void main()
{
    float angle = 2.4 * float (filterPass);
    walkFlow (tensorImageTexture, flowAt (tensorImageTexture, vec2 (0.0), vec2 (cos (angle), sin (angle))), DOC_SCALE, 0.0);
    gl_FragColor = swizzleOut (mix (sourceAt (v_texCoord), flowMean(), diffusionShare));
}
