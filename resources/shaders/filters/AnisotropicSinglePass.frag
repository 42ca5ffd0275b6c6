#include "Streamline.glsl"
uniform float startAngle;

void main()
{
    mat2 turn = mat2 (cos (startAngle), -sin (startAngle), sin (startAngle), cos (startAngle));
    gl_FragColor = swizzleOut (vec4 (streamlineMean (u_source, turn), 1.0));
}
