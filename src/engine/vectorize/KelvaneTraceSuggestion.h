#pragma once

#include "engine/design/KelvaneTraceSettings.h"

/** Settings that suit a picture. */
struct KelvaneTraceSuggestion
{
    KelvaneTraceSettings settings;
    bool cleanArtwork = false; // two tones with hardly anything between them: nothing is left to adjust
    bool hasTransparency = false;
    String description; // for the user, as in "Color, 5 colors"; empty when there was nothing to look at
};
