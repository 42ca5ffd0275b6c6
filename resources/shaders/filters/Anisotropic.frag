#include "Streamline.glsl"
uniform highp sampler2D srcImageTexture;
uniform int totalPasses;

void main()
{
    vec3 share = streamlineMean (srcImageTexture, mat2 (1.0)) / float (totalPasses);
    gl_FragColor = texture2D (u_source, v_texCoord) + swizzleOut (vec4 (share, 1.0));
}
