#pragma once

#include "dormant/controls/brushes/SxBrushPreviewBox.h"
#include "dormant/controls/brushes/SxBrushTextureSource.h"

/** Shows a textured brush, or the plain disc without a texture. */
class SxBrushTexturePreviewBox : public SxBrushPreviewBox
{
public:
    using SxBrushPreviewBox::SxBrushPreviewBox;
    void paint (Graphics&) override;

    SxBrushTextureSource* textureSource = nullptr; /**< not owned */
    bool textureOptionA = false, textureOptionB = false;
};
