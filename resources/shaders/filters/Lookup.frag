#include "Source.glsl"
uniform highp sampler2D u_source2;
uniform float strength;

// Blue picks one of 8 x 8 squares, red and green the place in it.
vec3 lookUp (float square, vec2 redGreen)
{
    vec2 corner = vec2 (mod (square, 8.0), floor (square / 8.0)) * 0.125;
    return swizzleIn (texture2D (u_source2, corner + 0.5 / 512.0 + (0.125 - 1.0 / 512.0) * redGreen)).rgb;
}

void main()
{
    vec4 c = sourceAt (v_texCoord);
    float blue = c.b * 63.0;
    vec3 found = mix (lookUp (floor (blue), c.rg), lookUp (ceil (blue), c.rg), fract (blue));
    gl_FragColor = swizzleOut (vec4 (mix (c.rgb, found, strength), c.a));
}
