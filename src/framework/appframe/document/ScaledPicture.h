#pragma once

#include "framework/core/toolkit.h"

/** What a view shows of a picture at another size, kept in the pixels of the screen. A drag paints over the same
   picture many times; only what has changed is scaled again. */
class ScaledPicture
{
public:
    /** @param place  of the whole picture in the view
        @param view   the view's own bounds */
    void paint (Graphics&, const Image& picture, Rectangle<int> place, Rectangle<int> view);

    /** The picture has changed, all of it or what lies in that area of the view. */
    void invalidate() { valid.clear(); }
    void invalidate (Rectangle<int> area);

private:
    Image scaled;
    Rectangle<int> shownPlace, shownView;
    float pixelScale = 0;
    RectangleList<int> valid; // pixels of the scaled picture
};
