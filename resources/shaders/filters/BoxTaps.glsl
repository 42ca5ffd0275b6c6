// The filters define 2, 4 or 6 pairs.
#ifndef TAP_PAIRS
#define TAP_PAIRS 6
#endif

varying vec2 tapCenter, tapLeft1, tapRight1, tapLeft2, tapRight2, tapLeft3, tapRight3;
varying vec2 tapLeft4, tapRight4, tapLeft5, tapRight5, tapLeft6, tapRight6;
