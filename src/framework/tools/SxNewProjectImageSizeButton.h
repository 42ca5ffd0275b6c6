#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

/** One of the page shapes that a new project can take. It shows which one is chosen; its owner decides. */
class SxNewProjectImageSizeButton : public Button
{
public:
    SxNewProjectImageSizeButton (const String& caption, SxControlChangedCallback*);

    void paintButton (Graphics&, bool over, bool down) override;
    void clicked() override;

private:
    SxControlChangedCallback* const callback;
};
