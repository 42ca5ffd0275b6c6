#include "dormant/effects/colour/ColourMatrix.h"
#include "dormant/effects/colour/ColourSpaces.h"

namespace
{
// clang-format off
constexpr ColourMatrix toYuv { { {  0.299,  0.587,  0.114 },
                                 { -0.147, -0.289,  0.436 },
                                 {  0.615, -0.515, -0.100 } } };

constexpr ColourMatrix fromYuv { { { 1, -3.945707070708279e-05,  1.139827967171717 },
                                   { 1, -0.39461016414141414,   -0.5805003156565657 },
                                   { 1,  2.0319996843434343,    -4.813762626262513e-04 } } };

constexpr ColourMatrix toYCbCr { { {  65.481, 128.553,  24.966 },
                                   { -37.797, -74.203, 112 },
                                   { 112,     -93.786, -18.214 } } };

constexpr ColourMatrix fromYCbCr { { { 0.004566210045662101,  1.1808799897946416e-09,  0.006258928969943936 },
                                     { 0.004566210045662101, -0.0015363236860449021,  -0.003188110949655707 },
                                     { 0.004566210045662101,  0.007910716233554741,    1.1977497040190077e-08 } } };

constexpr ColourMatrix toYPbPr { { {  0.299,      0.587,     0.114 },
                                   { -0.1687367, -0.331264,  0.5 },
                                   {  0.5,       -0.418688, -0.081312 } } };

constexpr ColourMatrix fromYPbPr { { { 0.9999999999991468, -1.2188941887145875e-06,  1.401999588656144 },
                                     { 0.9999997591050251, -0.34413567816504304,    -0.7141364933164679 },
                                     { 1.0000012404000462,  1.772000066072304,       2.1453384174593273e-06 } } };

constexpr ColourMatrix toYDbDr { { {  0.299,  0.587, 0.114 },
                                   { -0.450, -0.883, 1.333 },
                                   { -1.333,  1.116, 0.217 } } };

constexpr ColourMatrix fromYDbDr { { { 1,  9.2303716147657e-05, -0.5259126306618653 },
                                     { 1, -0.12913289889050927,  0.26789932820759876 },
                                     { 1,  0.6646790599789548,  -7.9202543533108e-05 } } };

constexpr ColourMatrix toYiq { { { 0.299,     0.587,     0.114 },
                                 { 0.595716, -0.274453, -0.321263 },
                                 { 0.211456, -0.522591,  0.311135 } } };

constexpr ColourMatrix fromYiq { { { 1,  0.9562957197589482,   0.6210244164652611 },
                                   { 1, -0.27212209931851045, -0.647380596825695 },
                                   { 1, -1.1069890167364902,   1.7046149983646481 } } };
// clang-format on
}

void rgbToYuv (float* y, float* u, float* v, float r, float g, float b) { toYuv.apply (y, u, v, r, g, b); }
void yuvToRgb (float* r, float* g, float* b, float y, float u, float v) { fromYuv.apply (r, g, b, y, u, v); }
void rgbToYPbPr (float* y, float* pb, float* pr, float r, float g, float b) { toYPbPr.apply (y, pb, pr, r, g, b); }
void yPbPrToRgb (float* r, float* g, float* b, float y, float pb, float pr) { fromYPbPr.apply (r, g, b, y, pb, pr); }
void rgbToYDbDr (float* y, float* db, float* dr, float r, float g, float b) { toYDbDr.apply (y, db, dr, r, g, b); }
void yDbDrToRgb (float* r, float* g, float* b, float y, float db, float dr) { fromYDbDr.apply (r, g, b, y, db, dr); }
void rgbToYiq (float* y, float* i, float* q, float r, float g, float b) { toYiq.apply (y, i, q, r, g, b); }
void yiqToRgb (float* r, float* g, float* b, float y, float i, float q) { fromYiq.apply (r, g, b, y, i, q); }

void rgbToYCbCr (float* y, float* cb, float* cr, float r, float g, float b)
{
    toYCbCr.apply (y, cb, cr, r, g, b);
    *y += 16;
    *cb += 128;
    *cr += 128;
}

void yCbCrToRgb (float* r, float* g, float* b, float y, float cb, float cr)
{
    fromYCbCr.apply (r, g, b, y - 16.0, cb - 128.0, cr - 128.0);
}

void rgbToJpegYCbCr (float* y, float* cb, float* cr, float r, float g, float b)
{
    rgbToYPbPr (y, cb, cr, r, g, b);
    *cb += 0.5f;
    *cr += 0.5f;
}

void jpegYCbCrToRgb (float* r, float* g, float* b, float y, float cb, float cr)
{
    yPbPrToRgb (r, g, b, y, cb - 0.5f, cr - 0.5f);
}
