#include "DabParts.glsl"
#include "Fusion.glsl"

uniform highp sampler2D u_normalTexture;
uniform float u_canvasNormalStrength;

void main()
{
    vec4 brush = texture2D (u_brushTexture, tex_coord);
    float wet = wetness();
    float onCanvas = max (canvasCoverage (u_pos, u_canvasTextureStrength, 0.0625), 0.000001);
    float coverage = brush.a * u_opacity * pow (onCanvas, u_canvasNormalStrength) * (1.0 - wet * 0.8);

#ifdef WITHOUT_NORMAL_SHEET
    gl_FragColor = vec4 (brush.rgb, coverage * 0.5);
#else
    vec4 normal = texture2D (u_normalTexture, tex_coord);
    gl_FragColor = vec4 (mix (normal.rg, vec2 (0.5), wet * 0.6), normal.b, normal.a * coverage);
#endif
}
