#include "widgets/HorizontalTileComponent.h"

void HorizontalTileComponent::paint (Graphics& g)
{
    const auto leftEnd = left.getWidth() / 2, rightEnd = right.getWidth() / 2;
    const auto draw = [&] (const Image& picture, int x, int width)
    {
        if (picture.isValid())
            g.drawImage (picture, x, 0, width, getHeight(), 0, 0, picture.getWidth(), picture.getHeight());
    };

    g.setImageResamplingQuality (Graphics::mediumResamplingQuality);
    draw (left, 0, leftEnd);
    draw (middle, leftEnd, getWidth() - rightEnd - leftEnd);
    draw (right, getWidth() - rightEnd, rightEnd);
}
