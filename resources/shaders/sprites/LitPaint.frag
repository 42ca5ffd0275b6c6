#include "ReliefGuide.glsl"
#include "PaintLight.glsl"

uniform highp sampler2D u_colorTexture, u_normalTexture, u_shadowAOTexture;
uniform float u_softenSurfaceNormals, u_dampenSurfaceNormals, u_specularStrength, u_shininess;
uniform float u_castShadowStrength, u_baseCastShadowStrength, u_aoStrength;

vec4 tap (float x, float y) { return texture2D (u_normalTexture, v_texCoord + vec2 (x, y) / u_resolution); }
vec4 sumAround (float r) { return tap (r, 0.0) + tap (-r, 0.0) + tap (0.0, r) + tap (0.0, -r); }

// What a surface mirrors beyond a flat one.
float highlight (vec3 normal, float strength)
{
    vec3 halfway = normalize (lightNormal + vec3 (0.0, 0.0, 1.0));
    float gain = pow (max (dot (normal, halfway), 0.0), u_shininess) - pow (max (halfway.z, 0.0), u_shininess);
    float shine = max (gain, 0.0) * u_specularStrength * strength * u_depth;
    return shine * (1.0 - 0.5 * shine);
}

vec4 lit (vec4 colour, vec4 relief)
{
    vec3 normal = relief.rgb * 2.0 - 1.0;
    normal.xy *= (1.0 - max (u_dampenSurfaceNormals, 0.0)) * gainAt (v_texCoord);
    normal = deepened (normal);

    vec2 shade = texture2D (u_shadowAOTexture, v_texCoord).rg;
    float shadow = shade.r * mix (u_baseCastShadowStrength, u_castShadowStrength, guideAt (v_texCoord));
    float f = facing (normal);
    colour = shadePixel (colour, f > 0.0 ? f * (1.0 - shadow) : 0.0, shadowShare (f), relief.a);

    if (u_specularStrength > 0.001)
        colour.rgb += lightColor.rgb * lightColor.a * highlight (normal, relief.a) * (1.0 - shadow);

    return vec4 (colour.rgb * (1.0 - 0.35 * shadow - 0.5 * shade.g * u_aoStrength), colour.a);
}

void main()
{
    vec4 colour = swizzleIn (texture2D (u_colorTexture, v_texCoord));
    vec4 relief = tap (0.0, 0.0);

    if (u_softenSurfaceNormals > 0.0)
        relief = 0.11111 * (relief + sumAround (u_softenSurfaceNormals * 0.5) + sumAround (u_softenSurfaceNormals));

    gl_FragColor = relief.a > 0.001 ? lit (colour, relief) : colour;
}
