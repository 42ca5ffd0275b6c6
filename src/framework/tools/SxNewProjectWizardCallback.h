#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/core/toolkit.h"

/** What a user chose on the new-project page. */
struct SxNewProjectChoice
{
    static constexpr int blankCanvas = 1;

    int width = 0, height = 0; // pixels
    int kind = blankCanvas;
    SxRgbaPixel colour { 255, 255, 255, 255 };
    String texture, path;
};

class SxNewProjectWizardCallback
{
public:
    virtual ~SxNewProjectWizardCallback() = default;
    virtual void projectChosen (const SxNewProjectChoice&) = 0;
    virtual void wizardHidden() {}
    virtual void openProjectRequested() = 0;
};
