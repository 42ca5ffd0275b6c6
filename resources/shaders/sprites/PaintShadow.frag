#include "ReliefGuide.glsl"
#include "Dither.glsl"

uniform highp sampler2D u_heightTexture;
uniform vec2 u_lightDir;
uniform float u_lightSlope, u_reliefScale, u_stepPx, u_steps, u_shadowSoftness, u_aoRadius, u_heightSoften;

float heightAt (vec2 pixelsAway)
{
    vec2 place = v_texCoord + pixelsAway / u_resolution;
    return texture2D (u_heightTexture, place).r * gainAt (place);
}

float sumAround (float r)
{
    return heightAt (vec2 (r, 0.0)) + heightAt (vec2 (-r, 0.0)) + heightAt (vec2 (0.0, r)) + heightAt (vec2 (0.0, -r));
}

// By the steepest rise above the ray towards the light; the farther off that is, the softer and fainter.
float castShadow (float height)
{
    float reach = u_steps * u_stepPx, steepest = 0.0, itsDistance = reach;

    for (float i = 1.0; i <= 24.0; ++i)
    {
        if (i > u_steps)
            break;

        float away = i * u_stepPx * mix (0.5, 1.25, (i - 1.0) / u_steps);
        float slope = (heightAt (u_lightDir * away) - height) * u_reliefScale / away - u_lightSlope;

        if (slope > steepest)
        {
            steepest = slope;
            itsDistance = away;
        }
    }

    float farness = min (itsDistance / reach, 1.0);
    float knee = (0.15 + 0.9 * u_shadowSoftness) * (1.0 + 2.0 * farness);
    return steepest / (steepest + knee) * (1.0 - 0.6 * farness);
}

// Red: cast shadow. Green: ambient occlusion.
void main()
{
    float height = heightAt (vec2 (0.0));

    if (u_heightSoften > 0.01)
        height = 0.2 * (height + sumAround (u_heightSoften));

    float surroundings = 0.11111 * (height + sumAround (u_aoRadius * 0.5) + sumAround (u_aoRadius));
    float hollow = max ((surroundings - height) * u_reliefScale, 0.0);
    vec2 shade = vec2 (castShadow (height), hollow * hollow / (hollow * hollow + 1.0));
    gl_FragColor = vec4 (shade + ditherAt (gl_FragCoord.xy), 0.0, 1.0);
}
