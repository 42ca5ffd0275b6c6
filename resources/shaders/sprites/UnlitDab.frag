#include "DabParts.glsl"

vec4 paint (vec4 brush) { return unlitPaint (brush); }

#include "DabMain.glsl"
