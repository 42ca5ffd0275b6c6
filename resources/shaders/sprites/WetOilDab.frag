#include "DabParts.glsl"
#include "Dither.glsl"

uniform highp sampler2D u_wetCanvas; // premultiplied
uniform float u_wetness;

vec4 paint (vec4 brush)
{
    vec4 colour = unlitPaint (brush);
    vec4 wet = texture2D (u_wetCanvas, gl_FragCoord.xy / u_resolution);
    float pickup = min (max (u_wetness, u_options.z) * smoothstep (0.04, 0.60, wet.a), 0.85);
    colour.rgb = mix (colour.rgb, wet.rgb / max (wet.a, 0.02), pickup) + ditherAt (gl_FragCoord.xy + u_origin) * pickup;
    return colour;
}

#include "DabMain.glsl"
