attribute vec4 a_position;
attribute vec2 a_tex_coords, a_fade1_coords, a_fade2_coords;
uniform mat4 u_projection_mat, u_model_mat;
varying vec2 tex_coord, fade1_Tex_coord, fade2_Tex_coord;

void main()
{
    gl_Position = u_projection_mat * u_model_mat * a_position;
    tex_coord = a_tex_coords;
    fade1_Tex_coord = a_fade1_coords;
    fade2_Tex_coord = a_fade2_coords;
}
