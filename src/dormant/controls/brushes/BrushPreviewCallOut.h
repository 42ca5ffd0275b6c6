#pragma once

#include "framework/core/toolkit.h"

class SxBrushPreviewBox;
class SxColorComponent;
class SxHorizontalCallOutBox;

/** The black square beside a slider that shows the brush, until a second after it was last asked for. */
class BrushPreviewCallOut : private Timer
{
public:
    explicit BrushPreviewCallOut (Component& sliderRow);
    ~BrushPreviewCallOut() override;

    /** The preview on show, made by the function when there is none. */
    SxBrushPreviewBox& show (const std::function<SxBrushPreviewBox*()>& make);

private:
    void timerCallback() override { close(); }
    void close();

    Component& target;
    Component::SafePointer<SxHorizontalCallOutBox> callOutBox; /**< child of the main component */
    std::unique_ptr<SxColorComponent> previewContent;          /**< in the box */
    SxBrushPreviewBox* previewBox = nullptr;                   /**< child of the content */
};
