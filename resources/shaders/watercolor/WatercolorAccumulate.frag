#include "Accumulate.glsl"

void main()
{
    bool isMarked = sourceAt (v_texCoord).r > 0.5;
    gl_FragColor = accumulated (isMarked, isMarked);
}
