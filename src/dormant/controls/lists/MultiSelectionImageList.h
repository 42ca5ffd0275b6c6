#pragma once

#include "framework/presets/GenericImageList.h"

/** A list of pictures in which a click adds an item to the selection or takes it out again. It stays open and reports
    nothing: the owner reads selectedNames. */
class MultiSelectionImageList : public GenericImageList
{
public:
    /** The name is not kept; the other arguments are those of GenericImageList. */
    MultiSelectionImageList (const String& name, bool fullWindow, bool modal, const String& modalBounds);

    void buildItemButtons (bool skipItems) override;
    void clearItemButtons() override;
    void buttonClicked (Button*) override;

    StringArray selectedNames; // in the order of choosing

private:
    void showSelection();

    std::vector<Component*> frames; // one around each item
};
