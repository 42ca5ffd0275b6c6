#pragma once

#include "framework/core/toolkit.h"

/** The bed to scale with one sheet centred on it: material, engravings, cut outline and the frame's rectangle. It draws
    what its owner puts into it; the owner repaints it. */
class LaserPreview : public Component
{
public:
    struct Overlay
    {
        Path path;
        bool filled = true, highlighted = false;
    };

    LaserPreview();

    void paint (Graphics&) override;

    // In output millimetres from the sheet's top left corner
    Path outline;
    FillType material { Colour (0xff555555) };
    std::vector<Overlay> overlays; // the engravings
    double outputWidth = 150, outputHeight = 150;

    // In millimetres from the bed's top left corner
    double bedWidth = 150, bedHeight = 150;
    Rectangle<double> frame; // empty: none

    bool hasSheet = true;
    bool cutEnabled = true;
    bool updating = false;

private:
    bool isCurrent() const { return hasSheet && ! updating; }

    void drawSheet (Graphics&, const AffineTransform& toView) const;
    void drawNotice (Graphics&) const;
};
