#include "Composite.glsl"
uniform highp sampler2D maskImageTexture;

void main()
{
    float mask = swizzleIn (texture2D (maskImageTexture, v_texCoord)).r;
    gl_FragColor = swizzleOut (mix (baseColour(), otherColour(), 1.0 - mask * strength));
}
