#pragma once

#include "framework/presets/GenericImageList.h"
#include "framework/widgets/base/GivesWay.h"

/** The panel that a list of pictures pops out. A click beside it closes the list. */
class ImageListModalContainer : public SxComponent, public GivesWay
{
public:
    explicit ImageListModalContainer (GenericImageList& owner)
        : SxComponent ("slideComponent")
        , list (owner)
    {
    }

    void mouseUpAttemptWhenModal() override { list.close(); }
    void giveWay() override { list.closeImageListPopup(); }

private:
    GenericImageList& list;
};
