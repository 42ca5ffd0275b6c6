#include "BoxSum.glsl"
#include "BoxTaps.glsl"

void main()
{
    addTap (tapCenter, 0.2);
    addPair (tapLeft1, tapRight1, 0.2);
    addPair (tapLeft2, tapRight2, 0.2);
    gl_FragColor = tapMean (tapCenter, 1.0);
}
