#pragma once

#include "framework/core/toolkit.h"

/** Slim scroll bars without track or buttons; also worn by list boxes and text editors. */
class SxScrollerLookAndFeel : public LookAndFeel_V2
{
public:
    SxScrollerLookAndFeel();

    bool areScrollbarButtonsVisible() override { return false; }
    int getMinimumScrollbarThumbSize (ScrollBar&) override { return 20; }
    void drawScrollbar (Graphics&, ScrollBar&, int x, int y, int width, int height, bool vertical, int thumbStart,
                        int thumbSize, bool mouseOver, bool mouseDown) override;
};
