// Lab is stored as the bytes 2.55 L, a + 128 and b + 128.
#include "Source.glsl"

const vec3 whitePoint = vec3 (0.950456, 1.0, 1.088754);
const vec3 labScale = vec3 (100.0, 255.0, 255.0), labOffset = vec3 (0.0, 128.0, 128.0);
