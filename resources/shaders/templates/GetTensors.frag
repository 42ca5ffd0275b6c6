// Red and green hold (cos 2t, sin 2t) of the gradient's angle t, around 128: opposite gradients then add up when they
// are blurred. The length is the root of the gradient's, so that faint structure outlasts the eight bits.
precision highp float;

varying vec2 v_texCoord0, v_texCoord1, v_texCoord2, v_texCoord3;
uniform highp sampler2D u_source;

vec3 colourAt (vec2 coord) { return swizzleIn (texture2D (u_source, coord)).rgb; }

void main()
{
    vec3 across = colourAt (v_texCoord1) - colourAt (v_texCoord0);
    vec3 down = colourAt (v_texCoord2) - colourAt (v_texCoord3);
    vec2 tensor = vec2 (dot (across, across) - dot (down, down), 2.0 * dot (across, down)) / 3.0;
    float energy = max (length (tensor), 1.0e-12);
    vec2 coded = tensor / energy * min (sqrt (sqrt (energy)), 1.0);
    gl_FragColor = swizzleOut (vec4 ((128.0 + 127.0 * coded) / 255.0, 0.0, 1.0));
}
