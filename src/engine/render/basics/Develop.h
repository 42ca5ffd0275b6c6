#pragma once

#include "engine/render/basics/RenderBuffer.h"

namespace KelvaneAssemblyRender
{
/** Turns light into a photograph: a soft glow, the exposure, darker corners, a film's tone curve, dithered sRGB. */
Image develop (const RenderBuffer&, double exposure, const Workers&);

/** The light as it is, in dithered sRGB. */
Image encodePlainly (const RenderBuffer&, const Workers&);

/** Where a pixel's middle lies, from -1 at one edge of the picture to 1 at the other. */
inline double offCentre (int pixel, int size) { return (pixel + 0.5) * 2 / size - 1; }
}
