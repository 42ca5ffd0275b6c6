#include "BumpLight.glsl"
uniform vec2 bumpMapOffset;
uniform float bumpMapTextureScale;

// The bump map is scaled and repeated; the nudge keeps a quotient that should be whole from wrapping late.
float heightAt (vec2 pixel)
{
    return bumpTexel (mod ((pixel + bumpMapOffset) / max (bumpMapTextureScale, 0.001) + 0.001, bumpMapTextureResolution));
}

void main() { gl_FragColor = bumpLit(); }
