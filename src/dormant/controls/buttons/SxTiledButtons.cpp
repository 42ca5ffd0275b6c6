#include "dormant/controls/buttons/SxTiledButtons.h"

#include "dormant/controls/RowParts.h"

void SxTiledButtons::addTile (const Image& normal, const Image& over, const Image& down, const String& caption)
{
    auto* tile = buttons.add (new SxImageButton ("newButton"));
    tile->setImages (true, true, true, normal, 0.9f, {}, over, 1.0f, {}, down, 1.0f, {}, 0.5f);
    tile->addListener (this);
    captions.add (caption);
}

void SxTiledButtons::layoutTiles()
{
    // The tiles stay; their captions and their container are made anew.
    for (auto* tile : buttons)
    {
        tile->deleteAllChildren();

        if (auto* parent = tile->getParentComponent())
            parent->removeChildComponent (tile);
    }

    deleteAllChildren();

    const auto picture = buttons.isEmpty() ? Image() : buttons.getFirst()->getNormalImage();
    const auto tileWidth = picture.getWidth() / 2, tileHeight = picture.getHeight() / 2;
    const String width (tileWidth * buttons.size());
    auto* container = addToRow (*this, new SxComponent(),
                                (centred ? "(parent.width - " + width + ") / 2" : "0") + ", 0, left + " + width
                                    + ", top + parent.height");

    for (int i = 0; i < buttons.size(); ++i)
    {
        auto* tile = buttons[i];
        tile->setName (String (i));
        tile->setBounds (i * tileWidth, 0, tileWidth, tileHeight);
        container->addAndMakeVisible (tile);
        addRowCaption (*tile, "SxTiledButtonsLabel", captions[i], "0, 0, left + parent.width, top + parent.height",
                       Justification::centred);
    }
}
