#include "DabParts.glsl"

varying vec4 _color;
varying vec2 _translation;
varying float _opacity, _textureStrength;
uniform float sepiaStrength;

void main()
{
    vec4 brush = texture2D (u_brushTexture, tex_coord);
    gl_FragColor = vec4 (mix (brush.rgb, _color.rgb, sepiaStrength),
                         brush.a * _opacity * canvasCoverage (_translation, _textureStrength, 0.125));
}
