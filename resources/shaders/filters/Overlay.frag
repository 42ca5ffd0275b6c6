#include "Composite.glsl"

void main() { gl_FragColor = swizzleOut (overlaid (baseColour(), otherColour())); }
