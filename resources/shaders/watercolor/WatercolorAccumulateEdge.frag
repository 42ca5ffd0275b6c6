#include "Accumulate.glsl"

void main() { gl_FragColor = accumulated (sourceAt (v_texCoord).r > 0.5, sourceAt (v_texCoord).b > 0.5); }
