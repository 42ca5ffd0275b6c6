#pragma once

#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/base/SxComponent.h"

/** Picture buttons of one size side by side, each with a caption on it and named with its index. */
class SxTiledButtons : public SxComponent, public Button::Listener
{
public:
    explicit SxTiledButtons (bool centredInRow)
        : centred (centredInRow)
    {
    }

    /** Tiles are half as large as the first one's normal picture. */
    void addTile (const Image& normal, const Image& over, const Image& down, const String& caption);

    /** Call it after adding tiles. */
    void layoutTiles();

    void buttonClicked (Button*) override {}

    OwnedArray<SxImageButton> buttons;

private:
    const bool centred;
    StringArray captions;
};
