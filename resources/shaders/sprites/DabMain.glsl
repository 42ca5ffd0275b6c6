// Ends a shader that has a function "paint". Without the flag the brush's own picture is drawn in grey.
uniform int u_do_use_grey_scale;

void main()
{
    vec4 brush = texture2D (u_brushTexture, tex_coord);
    gl_FragColor = u_do_use_grey_scale > 0 ? paint (brush) : vec4 (vec3 (brush.r * brush.a), brush.a * u_opacity);
}
