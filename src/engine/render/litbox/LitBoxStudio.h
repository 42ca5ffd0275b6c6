#pragma once

#include "engine/render/AssemblyScene.h"
#include "engine/render/litbox/LitBoxState.h"

// Placing the lights and the camera around a box whose size is known.

namespace KelvaneAssemblyRender
{
/** The LED rows in the lit gaps, and the candidates for the glow on the table.
    @param inside  the room between the walls, seen from the front */
void placeLeds (LitBoxState&, const KelvaneBoxScene&, Rectangle<double> inside);

/** The camera, the studio's light and colours, the inner lights and the workshop's wall.
    @param size  pixels of the picture's longer side */
void setUpStudio (LitBoxState&, const KelvaneBoxScene&, int size);
}
