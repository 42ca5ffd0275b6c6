#pragma once

#include "dormant/controls/SxBrushPreviewBox.h"
#include "dormant/controls/SxBrushTextureSource.h"

/** Shows a textured brush, or the plain disc without a texture. */
class SxBrushTexturePreviewBox : public SxBrushPreviewBox
{
public:
    using SxBrushPreviewBox::SxBrushPreviewBox;
    void paint (Graphics&) override;

    SxBrushTextureSource* textureSource = nullptr; /**< not owned */
    bool textureOptionA = false, textureOptionB = false;
};
