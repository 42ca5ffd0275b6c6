#include "DabParts.glsl"
#include "PaintLight.glsl"

uniform vec2 u_brush_tex_resolution;

float heightAt (float x, float y)
{
    return texture2D (u_brushTexture, tex_coord + vec2 (x, y) / u_brush_tex_resolution).a;
}

vec4 paint (vec4 brush)
{
    // The taps are no regular square; the look of this brush depends on them.
    float s00 = heightAt (-1.5, -1.5), s10 = heightAt (0.0, -1.5), s20 = heightAt (1.5, 1.5);
    float s01 = heightAt (-1.5, 0.0), s21 = heightAt (1.5, 0.0);
    float s12 = heightAt (0.0, 1.5), s02 = s12, s22 = heightAt (1.5, 1.0);

    float f = facing (
        deepened (normalize (vec3 (s00 + s01 + s02 - (s20 + s21 + s22), s00 + s10 + s20 - (s02 + s12 + s22), 1.0))));
    return shadePixel (mixedPaint (brush, 0.0, 0.125), f, -f, 1.0);
}

#include "DabMain.glsl"
