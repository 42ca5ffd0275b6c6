#include "dormant/controls/brushes/SxBrushTexturePreviewBox.h"

void SxBrushTexturePreviewBox::paint (Graphics& g)
{
    Image picture;

    if (textureSource != nullptr && ! getLocalBounds().isEmpty()
        && textureSource->renderPreview (picture, getWidth(), getHeight(), textureOptionA, textureOptionB)
        && picture.isValid())
        g.drawImageAt (picture, 0, 0);
    else
        SxBrushPreviewBox::paint (g);
}
