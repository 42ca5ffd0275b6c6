attribute vec4 position;
attribute vec2 a_texCoord;
uniform float texelWidth, texelHeight;
varying vec2 v_texCoord0, v_texCoord1, v_texCoord2, v_texCoord3;

void main()
{
    gl_Position = position;
    v_texCoord0 = a_texCoord - vec2 (texelWidth, 0.0);
    v_texCoord1 = a_texCoord + vec2 (texelWidth, 0.0);
    v_texCoord2 = a_texCoord + vec2 (0.0, texelHeight);
    v_texCoord3 = a_texCoord - vec2 (0.0, texelHeight);
}
