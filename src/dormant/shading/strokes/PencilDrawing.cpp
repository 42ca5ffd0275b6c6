#include "dormant/shading/strokes/PencilDrawing.h"

#include "dormant/effects/records/SxStroke.h"
#include "dormant/shading/strokes/HatchStrokes.h"
#include "dormant/shading/strokes/SxPencilBrush.h"

namespace
{
constexpr float contrastRadius = 10;
}

void drawPencilSketch (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int count, int contourSeed,
                       float hatchLength, float hatchVariation, float diameter, float baseAngle, float textureStrength,
                       const SxImageAlphaByte* paper, float paperScale)
{
    SxPencilBrush pencil (std::trunc (diameter));
    std::vector<SxStroke> strokes;
    source.generateHatchStrokes (nullptr, HatchPattern::byBrightness, count, 0, hatchLength, hatchVariation, diameter,
                                 baseAngle, pencil, strokes, 360, false, true, { 255, 255, 255, 255 });
    source.generatePencilStrokes (strokes, count, contourSeed, contrastRadius, pencil);
    dest.paintPencilStrokes (std::move (strokes), pencil, textureStrength, paper, paperScale, true);
}

void drawPencilContours (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int density, int seed, float diameter,
                         float textureStrength, const SxImageAlphaByte* paper, float paperScale)
{
    SxPencilBrush pencil (std::trunc (diameter));
    std::vector<SxStroke> strokes;
    source.generatePencilStrokes (strokes, density, seed, contrastRadius, pencil);
    dest.paintPencilStrokes (std::move (strokes), pencil, textureStrength, paper, paperScale, true);
}

void drawPencilOutlines (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int density, int seed, float diameter,
                         float textureStrength, const SxImageAlphaByte* paper, float paperScale, SxRgbaPixel colour,
                         float detail)
{
    SxPencilBrush pencil (std::trunc (diameter));
    std::vector<SxStroke> strokes;
    source.traceOutlineStrokes (strokes, density, seed, diameter, colour, detail);
    dest.paintPencilStrokes (std::move (strokes), pencil, textureStrength, paper, paperScale, true);
}
