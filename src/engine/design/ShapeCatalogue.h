#pragma once

#include "framework/core/toolkit.h"

/** A category of the ready-made shapes: a group of the content pack that holds shapes. */
struct ShapeCategory
{
    String displayName;
    String groupName;
};

/** The catalogue's categories, "Essentials" first and the others by name. Made once; any thread may ask. */
const std::vector<ShapeCategory>& getShapeCategories();

/** The categories among the groups of a content pack. */
std::vector<ShapeCategory> listShapeCategories (const StringArray& groupNames);
