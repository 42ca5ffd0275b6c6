#pragma once

#include "framework/core/toolkit.h"

/** A wood or paper surface that tiles without a seam, with the grain running upwards. */
struct MaterialTexture
{
    String name;
    Colour light, dark; // between and in the growth rings
    float rings;        // growth rings across the picture; 0 for paper
    float arches;       // a whole number: the rings that the cut passes through from bottom to top
    float sway;         // how far the rings wander, in rings
    float contrast;     // strength of the rings
    float fibres;       // strength of the fine lines along the grain
    float pores;        // share of the surface covered by short dark pores
    float speckle = 0;  // strength of the paper's flecks
};

const std::vector<MaterialTexture>& getMaterialTextures();

Image drawMaterialTexture (const MaterialTexture& texture);
