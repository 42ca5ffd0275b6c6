#include "Roughen.glsl"

void main() { gl_FragColor = greyCutAt (noiseTexel().r, 1.0e-6); }
