#pragma once

#include "framework/core/toolkit.h"

/** A picture of one layer as it will be cut, or a message in its place. */
class ExportLayerPreview : public Component
{
public:
    /** Paths are in page millimetres. */
    struct Content
    {
        double pageWidthMM = 1, pageHeightMM = 1;
        double marginMM = 0; // how far the box reaches past the page
        FillType fill { Colour (0xff555555) };
        Path outline;
        Path boxRing;   // what a front or back of the box adds around the page shape
        Path pageShape; // drawn as a line inside it
        Path engraving;
        Path cutouts;
        String message;
    };

    ExportLayerPreview();

    void show (Content);
    void paint (Graphics&) override;

private:
    Content content;
};
