// Three numbers in 0 .. 1 that belong to this pixel of the picture, the seed and the pass.
uniform float seed;
uniform int filterPass;

vec3 pixelRandom()
{
    vec3 v = fract (vec3 (picturePixel(), seed + 17.3 * float (filterPass)) * vec3 (0.754878, 0.569840, 0.618034));

    for (int i = 0; i < 4; ++i)
        v = fract ((v.yzx + vec3 (2.3, 3.1, 4.7)) * (v.zxy + vec3 (5.9, 3.7, 2.9)) * 3.7 + v);

    return v;
}

// A whole number of pixels; the radius is that of a picture of 1024 pixels.
vec2 randomOffset (float radius)
{
    vec3 v = pixelRandom();
    float angle = 6.283185 * v.x;
    return floor (vec2 (sin (angle), cos (angle)) * (2.0 * v.yz - 1.0) * radius * max (pictureSize.x, pictureSize.y) / 1024.0 + 0.5);
}
