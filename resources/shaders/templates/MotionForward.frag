#include "Motion.glsl"

void main() { gl_FragColor = smeared (1.0, 0.0, 0.0); }
