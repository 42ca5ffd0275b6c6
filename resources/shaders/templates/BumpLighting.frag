#include "BumpLight.glsl"

float heightAt (vec2 pixel) { return bumpTexel (pixel); }

void main() { gl_FragColor = bumpLit(); }
