#include "Source.glsl"

void main() { gl_FragColor = swizzleOut (sourceAt (v_texCoord)); }
