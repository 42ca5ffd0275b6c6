#pragma once

#include "framework/core/toolkit.h"

/** The toolkit's colour selector with number boxes beside its sliders. */
class SxColorSelector : public ColourSelector
{
public:
    /** The flags of ColourSelector::ColourSelectorOptions. */
    explicit SxColorSelector (int flags, int edgeGap = 4, int gapAroundColourSpace = 7);
};
