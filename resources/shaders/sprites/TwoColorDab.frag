#include "DabParts.glsl"

varying vec2 fade1_Tex_coord;
uniform highp sampler2D u_fadeTextureID;

vec4 paint (vec4 brush) { return mixedPaint (brush, texture2D (u_fadeTextureID, fade1_Tex_coord).r, 0.125); }

#include "DabMain.glsl"
