attribute vec4 position;
attribute vec4 a_texCoord;
uniform float u_stepX, u_stepY, blurSize;
varying vec2 tapCenter, texelOffset;

void main()
{
    gl_Position = position;
    tapCenter = a_texCoord.xy;
    texelOffset = vec2 (u_stepX, u_stepY) * blurSize;
}
