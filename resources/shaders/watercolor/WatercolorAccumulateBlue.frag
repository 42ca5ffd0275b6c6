#include "Accumulate.glsl"

void main() { gl_FragColor = accumulated (false, sourceAt (v_texCoord).r > 0.5); }
