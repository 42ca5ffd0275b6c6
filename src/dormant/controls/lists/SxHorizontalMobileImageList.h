#pragma once

#include "framework/presets/GenericImageList.h"

/** A list of pictures for small screens: a strip that scrolls sideways and, as a pop-out, appears without animation
    along the bottom of the main window. The owner of a pop-out sets rowCount. */
class SxHorizontalMobileImageList : public GenericImageList
{
public:
    SxHorizontalMobileImageList();

    void closeAnimated() override;
    void buildItemButtons (bool skipItems) override;
    void buttonClicked (Button*) override;

private:
    void buildStripButton();
    void buildStripPanel();
    void buildStrip (bool skipItems);
    Image drawItem (int index);
    void openStrip();
};
