#include "DabParts.glsl"
#include "PaintLight.glsl"

varying vec2 fade1_Tex_coord;
uniform highp sampler2D u_fadeTextureID;

vec4 paint (vec4 brush)
{
    float fade = texture2D (u_fadeTextureID, fade1_Tex_coord).r;
    return shadeByBrush (mixedPaint (brush, fade * 0.5, 0.125), brush, u_options.g);
}

#include "DabMain.glsl"
