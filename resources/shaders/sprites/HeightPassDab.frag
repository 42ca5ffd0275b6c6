#include "DabParts.glsl"
#include "Fusion.glsl"

uniform float u_heightCrown;

void main()
{
    float coverage = texture2D (u_brushTexture, tex_coord).a;
    float height = (0.35 + 0.65 * u_options.y) * mix (1.0, smoothstep (0.0, 0.6, coverage), u_heightCrown);
    gl_FragColor = vec4 (vec3 (height), coverage * u_opacity * (1.0 - wetness() * 0.8));
}
