#include "BoxSum.glsl"
#include "BoxTaps.glsl"

void main()
{
    addTap (tapCenter, 1.0);
    addPair (tapLeft1, tapRight1, 1.0);
    addPair (tapLeft2, tapRight2, 1.0);
    addPair (tapLeft3, tapRight3, 1.0);
    addPair (tapLeft4, tapRight4, 1.0);
    gl_FragColor = tapMean (tapCenter, 9.0);
}
