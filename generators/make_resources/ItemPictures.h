#pragma once

#include "framework/core/toolkit.h"

/** The pictures that the canvas tools put on and around placed items, with their names, in table order. */
std::vector<std::pair<String, Image>> drawItemPictures();
