#pragma once

#include "framework/core/toolkit.h"

inline Image drawPicture (int width, int height, const std::function<void (Graphics&)>& draw)
{
    Image picture (Image::ARGB, width, height, true);
    Graphics g (picture);
    draw (g);
    return picture;
}

inline void fillEllipse (Graphics& g, Colour colour, float x, float y, float width, float height)
{
    g.setColour (colour);
    g.fillEllipse (x, y, width, height);
}
