#include "DabParts.glsl"
#include "PaintLight.glsl"

void main()
{
    vec4 brush = texture2D (u_brushTexture, tex_coord);
    vec3 ground = u_origImageTextureResolution.x >= 1.0 ? referenceHere() : vec3 (0.5);
    gl_FragColor = shadeByBrush (vec4 (ground, u_opacity * brush.a), brush, u_options.g);
}
