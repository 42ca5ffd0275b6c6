#include "DabParts.glsl"

vec4 paint (vec4 brush) { return mixedPaint (brush, 1.0 - luminance (brush), 0.25); }

#include "DabMain.glsl"
