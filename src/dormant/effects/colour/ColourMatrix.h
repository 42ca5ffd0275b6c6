#pragma once

/** Three rows of three factors, applied in double precision. */
struct ColourMatrix
{
    void apply (float* out1, float* out2, float* out3, double in1, double in2, double in3) const
    {
        *out1 = row (0, in1, in2, in3);
        *out2 = row (1, in1, in2, in3);
        *out3 = row (2, in1, in2, in3);
    }

    float row (int i, double in1, double in2, double in3) const
    {
        return (float) (factors[i][0] * in1 + factors[i][1] * in2 + factors[i][2] * in3);
    }

    double factors[3][3];
};
