#include "BoxSum.glsl"
#include "BoxTaps.glsl"

void main()
{
    addTap (tapCenter, 0.5);
    addPair (tapLeft1, tapRight1, 1.0);
    addPair (tapLeft2, tapRight2, 1.0);
#if TAP_PAIRS > 2
    addPair (tapLeft3, tapRight3, 1.0);
    addPair (tapLeft4, tapRight4, 1.0);
#endif
#if TAP_PAIRS > 4
    addPair (tapLeft5, tapRight5, 1.0);
    addPair (tapLeft6, tapRight6, 1.0);
#endif
    gl_FragColor = tapMean (tapCenter, 0.5 + 2.0 * float (TAP_PAIRS));
}
