#pragma once

#include "framework/presets/GenericImageList.h"

/** The panel that a list of pictures pops out. A click beside it closes the list. */
class ImageListModalContainer : public SxComponent
{
public:
    explicit ImageListModalContainer (GenericImageList& owner)
        : SxComponent ("slideComponent")
        , list (owner)
    {
    }

    void mouseUpAttemptWhenModal() override { list.close(); }

private:
    GenericImageList& list;
};
