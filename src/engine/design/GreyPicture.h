#pragma once

#include "framework/core/toolkit.h"

/** Splits a picture of dark artwork on a light ground into what is to be cut and its large, flat grey areas, which are
   to be engraved; both are drawn in black on white. False, and no change, when there is too little such grey.
    @param low, high  the luminances that count as grey, low inclusive */
bool pictureToGrayImages (const Image& picture, Image& cut, Image& engrave, int low, int high);
