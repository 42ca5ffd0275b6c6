#include "DabParts.glsl"

void main() { gl_FragColor = texture2D (u_brushTexture, tex_coord) * vec4 (1.0, 1.0, 1.0, u_opacity); }
