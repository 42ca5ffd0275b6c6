#include "DabParts.glsl"
#include "PaintLight.glsl"

void main()
{
    vec4 brush = texture2D (u_brushTexture, tex_coord);
    vec3 ground = vec3 (0.5);

    if (u_origImageTextureResolution.x >= 1.0)
        ground = swizzleIn (texture2D (u_origImage, gl_FragCoord.xy / u_origImageTextureResolution)).rgb;

    gl_FragColor = shadeByBrush (vec4 (ground, u_opacity * brush.a), brush, u_options.g);
}
