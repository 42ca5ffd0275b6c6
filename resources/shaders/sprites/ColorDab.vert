attribute vec4 a_position, a_color;
attribute vec2 a_tex_coords, a_pivot, a_translation;
attribute float a_orientation, a_opacity, a_TextureStrength;
uniform mat4 u_projection_mat;
uniform highp vec2 u_origin;
varying vec4 _color;
varying vec2 tex_coord, _translation;
varying float _opacity, _textureStrength;

void main()
{
    float c = cos (a_orientation), s = sin (a_orientation);
    vec2 place = mat2 (c, s, -s, c) * (a_position.xy - a_pivot) + a_pivot + a_translation;
    gl_Position = u_projection_mat * vec4 (place - u_origin, 0.0, 1.0);

    tex_coord = a_tex_coords;
    _color = a_color;
    _translation = a_translation;
    _opacity = a_opacity;
    _textureStrength = a_TextureStrength;
}
