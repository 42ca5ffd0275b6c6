#include "Source.glsl"

void main() { gl_FragColor = swizzleOut (texture2D (u_source, v_texCoord)); }
