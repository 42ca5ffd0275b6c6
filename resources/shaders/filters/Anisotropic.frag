#include "Streamline.glsl"
uniform highp sampler2D srcImageTexture;
uniform highp int totalPasses, filterPass;

// The sum so far is kept in sixths of a level, since a pass adds less than one: red, green and blue hold the whole levels,
// and alpha the sixths of all three until the last pass.
const float parts = 6.0;

vec3 sumSoFar()
{
    vec4 levels = floor (swizzleIn (texture2D (u_source, v_texCoord)) * 255.0 + 0.5);
    vec3 digits = floor ((levels.a + 0.5) / vec3 (1.0, parts, parts * parts));
    vec3 sixths = filterPass > 0 ? digits - parts * floor ((digits + 0.5) / parts) : vec3 (0.0);
    return levels.rgb * parts + sixths;
}

void main()
{
    vec3 share = streamlineMean (srcImageTexture, mat2 (1.0)) * 255.0 * parts / float (totalPasses);

    // Rounded up and down in turns, so that the errors cancel out.
    vec3 sum = min (sumSoFar() + floor (share + fract ((float (filterPass) + 0.5) * 0.618034)), 255.0 * parts);
    vec3 levels = floor ((sum + 0.5) / parts), sixths = sum - parts * levels;
    bool isLast = filterPass + 1 >= totalPasses;
    gl_FragColor = swizzleOut (isLast ? vec4 (sum / parts, 255.0) / 255.0
                                      : vec4 (levels, dot (sixths, vec3 (1.0, parts, parts * parts))) / 255.0);
}
