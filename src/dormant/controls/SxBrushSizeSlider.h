#pragma once

#include "framework/widgets/fields/SxSlider.h"

class SxBrushPreviewBox;
class SxBrushTextureSource;
class SxColorComponent;
class SxHorizontalCallOutBox;

/** A slider for the size of a brush. While the user moves it, it shows the brush beside itself, until a second after
   the last change. Owners set the range in pixels. */
class SxBrushSizeSlider : public SxSlider, public MultiTimer
{
public:
    explicit SxBrushSizeSlider (const String& name);
    ~SxBrushSizeSlider() override;

    virtual SxBrushPreviewBox* createPreviewBox (int diameterInPixels);

    void sliderValueChanged (Slider*) override;
    void timerCallback (int timerID) override;

    SxBrushTextureSource* textureSource = nullptr; /**< not owned */
    bool textureOptionA = false, textureOptionB = false;

protected:
    /** The preview on show, made by the function when there is none. */
    SxBrushPreviewBox& showPreview (const std::function<SxBrushPreviewBox*()>& make);

private:
    void closePreview();

    Component::SafePointer<SxHorizontalCallOutBox> callOutBox; /**< child of the main component */
    std::unique_ptr<SxColorComponent> previewContent;          /**< in the box, with the preview in it */
    SxBrushPreviewBox* previewBox = nullptr;
};
