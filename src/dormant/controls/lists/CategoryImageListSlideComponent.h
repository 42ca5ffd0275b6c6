#pragma once

#include "framework/widgets/host/CategoryImageList.h"

/** Base of panels that slide a list of categories open; a class that derives from it implements the listeners. */
class CategoryImageListSlideComponent : public CategoryImageList
{
public:
    void controlChanged (Component*) override = 0;
};
