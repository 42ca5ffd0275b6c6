#pragma once

#include "support/TestPack.h"

/** Small stand-ins for the woods that pictures of a piece ask for by name. */
struct TestWoods : TestPack
{
    TestWoods()
        : TestPack ({ { "WoodTextures",
                        { { "golden_teak_t.png", toPng (plainImage (16, 16, Colours::peru)) },
                          { "natural_birch_t.png", toPng (plainImage (16, 16, Colours::wheat)) },
                          { "white_oak_t.png", toPng (plainImage (16, 16, Colours::tan)) } } } })
    {
    }
};
