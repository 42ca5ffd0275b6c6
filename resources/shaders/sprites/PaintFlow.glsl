// What the passes that move wet paint share. Colours are premultiplied.
precision highp float;

varying vec2 v_texCoord;
uniform highp sampler2D u_tensorTexture, u_colorTexture;
uniform float u_docScale, texelWidth, texelHeight;

vec2 texel() { return vec2 (texelWidth, texelHeight); }
vec2 across (vec2 flow) { return vec2 (-flow.y, flow.x); }

// A unit vector; the fallback where the field has no direction.
vec2 flowAt (vec2 place, vec2 fallback)
{
    vec4 t = swizzleIn (texture2D (u_tensorTexture, place));
    vec2 flow = t.xy - t.zw;
    return dot (flow, flow) < 0.0001 ? fallback : normalize (flow);
}

// Above 0 when the two point the same way, below when they are opposed.
float agreement (vec2 a, vec2 b) { return dot (abs (a + b) - abs (a - b), vec2 (1.0)); }

vec4 paintAt (vec2 place) { return swizzleIn (texture2D (u_colorTexture, place)); }
vec3 straight (vec4 paint) { return paint.rgb / max (paint.a, 0.02); }
float coverageOf (vec4 paint) { return smoothstep (0.04, 0.60, paint.a); }
float colourDistance (vec3 a, vec3 b) { return dot (abs (a - b), vec3 (0.333)); }
