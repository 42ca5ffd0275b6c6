#include "Roughen.glsl"

void main() { gl_FragColor = greyCutAt (noiseTexel().g, 0.08); }
