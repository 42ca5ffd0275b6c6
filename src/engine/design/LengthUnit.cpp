#include "engine/design/LengthUnit.h"

#include "framework/core/Numbers.h"

String LengthUnit::describeSize (double widthMM, double heightMM) const
{
    return fixedNumber (widthMM * perMM, 2) + " x " + fixedNumber (heightMM * perMM, 2) + " " + name;
}
