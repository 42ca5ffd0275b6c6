#include "Roughen.glsl"

void main() { gl_FragColor = greyCutAt (noiseTexel().r, 0.08); }
