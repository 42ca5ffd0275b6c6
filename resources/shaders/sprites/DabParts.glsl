// What the fragment shaders of dabs are made of. Atlases hold red, green, blue, alpha.
precision highp float;

varying vec2 tex_coord;
uniform highp sampler2D u_brushTexture, u_canvasTexture, u_origImage;
uniform vec4 u_color, u_color2;
uniform vec3 u_options;
uniform vec2 u_pos, u_resolution;
uniform vec2 u_origin;                                                // of the tile in the picture
uniform vec2 u_canvasTextureResolution, u_origImageTextureResolution; // 0 without that texture
uniform vec2 u_origImageScale, u_origImageCorner;                     // from the tile's pixels to that texture's
uniform float u_opacity, u_canvasTextureScale, u_canvasTextureStrength, u_spill;

vec4 tinted (vec4 tint, vec4 brush) { return vec4 (tint.rgb, tint.a * u_opacity * brush.a); }
float luminance (vec4 brush) { return dot (brush.rgb, vec3 (0.299, 0.587, 0.114)); }
float contrast (float value, float amount) { return (value - 0.5) * max (amount + 1.0, 0.0) + 0.5; }

// 1 where the canvas takes paint, 0 where it takes none.
float grainAt (vec2 shift)
{
    if (u_canvasTextureResolution.x < 1.0)
        return 1.0;

    vec2 place = mod ((gl_FragCoord.xy + u_origin + shift) / u_canvasTextureScale, u_canvasTextureResolution);
    return 1.0 - texture2D (u_canvasTexture, place / u_canvasTextureResolution).r;
}

float canvasCoverage (vec2 shift, float strength, float contrastShare)
{
    float coverage = min (contrast (grainAt (shift), strength * contrastShare) * (2.0 - 0.5 * strength), 1.0);
    return mix (1.0, coverage, min (strength / 0.35, 1.0));
}

float perceivedBrightness (vec3 c) { return sqrt (dot (c * c, vec3 (0.241, 0.691, 0.068))); }

vec3 referenceHere()
{
    vec2 pixel = u_origImageCorner + gl_FragCoord.xy * u_origImageScale;
    return swizzleIn (texture2D (u_origImage, pixel / u_origImageTextureResolution)).rgb;
}

// Paint fades where it is lighter or darker than the reference picture under it.
float spillCoverage (vec3 colour)
{
    if (u_origImageTextureResolution.x < 1.0)
        return 1.0;

    float difference = abs (perceivedBrightness (colour) - perceivedBrightness (referenceHere()));
    return 1.0 - min (difference * 1.65 * u_spill, 1.0);
}

// The dab's first colour with that share of its second, on the canvas and held back by the spill test.
vec4 mixedPaint (vec4 brush, float secondShare, float contrastShare)
{
    vec4 colour = tinted (mix (u_color, u_color2, secondShare), brush);
    colour.a *= canvasCoverage (u_pos, u_canvasTextureStrength, contrastShare) * spillCoverage (colour.rgb);
    return colour;
}

// The unlit colour of a brush whose relief is drawn in passes of its own.
vec4 unlitPaint (vec4 brush)
{
#ifdef WITHOUT_NORMAL_SHEET
    return mixedPaint (brush, 1.0 - brush.r, 0.0625);
#else
    return mixedPaint (brush, 1.0 - luminance (brush), 0.0625);
#endif
}
