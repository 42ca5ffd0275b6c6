#pragma once

#include "framework/core/toolkit.h"

/** The tab on the upper edge of a strip that can be made higher. */
class SxExpandTabButton : public Button
{
public:
    explicit SxExpandTabButton (const String& name);

    void setShowsMore (bool canGrow, const String& tooltip);

    void paintButton (Graphics&, bool over, bool down) override;

private:
    bool showsMore = true; // the arrow points up
};
