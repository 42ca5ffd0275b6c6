#include "DabParts.glsl"

vec4 paint (vec4 brush) { return tinted (u_color, brush); }

#include "DabMain.glsl"
