#include "Wash.glsl"
uniform vec4 fillColor;

float latticeValue (vec2 corner)
{
    vec2 v = fract ((corner + colorID * 977.0) * vec2 (0.754878, 0.569840));

    for (int i = 0; i < 3; ++i)
        v = fract ((v.yx + vec2 (2.3, 3.1)) * (v + vec2 (5.9, 3.7)) * 3.7);

    return 2.0 * v.x - 1.0;
}

// In -1 .. 1, and another for each colour.
float blotches (float sizeInPixels)
{
    vec2 point = picturePixel() / sizeInPixels, cell = floor (point), t = smoothstep (0.0, 1.0, point - cell);
    return mix (mix (latticeValue (cell), latticeValue (cell + vec2 (1.0, 0.0)), t.x),
                mix (latticeValue (cell + vec2 (0.0, 1.0)), latticeValue (cell + 1.0), t.x), t.y);
}

// A transparent wash: denser where the second outline lays a darker colour over it, thinner under a lighter one. The
// pigment settles unevenly, in pools and in the paper's grain.
void main()
{
    vec4 region = sourceAt (v_texCoord);
    float density = 0.7 + 0.15 * perceivedColor + clamp (2.0 * (region.r - region.b), -0.25, 0.25);
    density *= 1.0 + 0.25 * blotches (64.0) + 0.13 * blotches (21.0) + 0.07 * blotches (7.0) + 0.07 * blotches (2.0);

    vec3 wash = pow (max (fillColor.rgb, 0.01), vec3 (density * fillColor.a * isInside (0.0, 0.0)));
    gl_FragColor = swizzleOut (vec4 (paintSoFar() * wash, 1.0));
}
