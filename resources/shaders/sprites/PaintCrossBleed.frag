#include "PaintFingers.glsl"

uniform float u_debugView;

void main()
{
    vec4 centre = paintAt (v_texCoord), gating = gatingAt (v_texCoord);
    vec3 terms = vec3 (smoothstep (0.2, 0.9, centre.a), 1.0, 1.0); // paint, a clear direction, no edge

    if (u_hasGating > 0.5)
        terms.yz = vec2 (smoothstep (0.10, 0.35, gating.r), 1.0 - smoothstep (0.60, 0.90, gating.g));

    float where = terms.x * terms.y * terms.z;

    if (where < 0.004 || ! hasFingers() || u_crossBleed < 0.004)
    {
        gl_FragColor = swizzleOut (u_debugView > 0.5 ? vec4 (terms, 1.0) * max (centre.a, 0.5) : centre);
        return;
    }

    Finger finger = fingerHere (flowAt (v_texCoord, vec2 (1.0, 0.0)));
    vec4 atEnd = paintAt (finger.end), atMiddle = paintAt (finger.middle);
    vec3 own = straight (centre), pulled = mix (straight (atMiddle), straight (atEnd), coverageOf (atEnd));

    float weight = where * finger.weight * max (coverageOf (atEnd), 0.8 * coverageOf (atMiddle))
                   * (1.0 - smoothstep (0.80, 1.20, colourDistance (pulled, own))) * (0.75 + 0.25 * u_crossBleed);
    float dither = ditherAt (v_texCoord / texel()) * (u_hasBrushPattern > 0.5 ? min (weight, 1.0) : 1.0);
    vec3 colour = u_debugView > 0.5 ? vec3 (where, finger.share, min (weight, 1.0))
                                    : mix (own, pulled, min (weight, 0.97)) + dither;

    gl_FragColor = swizzleOut (vec4 (colour, 1.0) * centre.a);
}
