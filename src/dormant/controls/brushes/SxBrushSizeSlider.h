#pragma once

#include "dormant/controls/brushes/BrushPreviewCallOut.h"
#include "framework/widgets/fields/SxSlider.h"

class SxBrushTextureSource;

/** A slider for the size of a brush. While the user moves it, it shows the brush beside itself, until a second after
    the last change. Owners set the range in pixels. */
class SxBrushSizeSlider : public SxSlider
{
public:
    explicit SxBrushSizeSlider (const String& name);

    virtual SxBrushPreviewBox* createPreviewBox (int diameterInPixels);

    void sliderValueChanged (Slider*) override;

    SxBrushTextureSource* textureSource = nullptr; /**< not owned */
    bool textureOptionA = false, textureOptionB = false;

protected:
    BrushPreviewCallOut preview { *this };
};
