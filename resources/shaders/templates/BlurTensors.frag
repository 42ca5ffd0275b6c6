#include "BoxSum.glsl"
#include "SevenTaps.glsl"

// A Gaussian with a sigma of two taps.
void main()
{
    addTap (TextCoordOut3, 0.2161);
    addPair (TextCoordOut2, TextCoordOut4, 0.1907);
    addPair (TextCoordOut1, TextCoordOut5, 0.1311);
    addPair (TextCoordOut0, TextCoordOut6, 0.07015);
    gl_FragColor = tapMean (TextCoordOut3, 1.0);
}
