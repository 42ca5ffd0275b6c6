#include "dormant/controls/lists/CategoryImageListButton.h"

#include "framework/image/BinaryPack.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/buttons/SxImageButton.h"

static constexpr int borderWidth = 2;

void CategoryImageListButton::setCategories (Categories categories)
{
    if (! categories.empty())
        buildFromCategories (std::move (categories));
}

void CategoryImageListButton::buildFromCategories (Categories categories)
{
    if (categories.empty())
        return;

    rebuildImageButton();
    showFirstPicture (std::move (categories));
    addShadow();
    addBorder();
}

void CategoryImageListButton::showFirstPicture (Categories categories)
{
    if (categories.empty())
        return;

    const auto group = categories.front().second;
    const auto entry = getBinaryPackEntryNames (group, false)[0];
    const auto hash = ("CategoryImageListButton/" + group + "/" + entry).hashCode64();
    auto picture = ImageCache::getFromHashCode (hash);

    if (picture.isNull())
    {
        picture = loadBinaryPackImage (group, entry);
        ImageCache::addImageToCache (picture, hash);
    }

    setPicture (picture);
}

void CategoryImageListButton::setPicture (const Image& picture)
{
    if (picture.isValid() && imageButton != nullptr)
        ::setPicture (*imageButton, false, picture, 0.9f, 0.9f, 1.0f);
}

void CategoryImageListButton::rebuildImageButton()
{
    delete imageButton;
    imageButton = new SxImageButton ("ImageButtonClosed");
    imageButton->setBounds (getLocalBounds().reduced (borderWidth));
    imageButton->addListener (this);
    addAndMakeVisible (imageButton);
}

void CategoryImageListButton::addShadow()
{
    delete shadow;
    shadow = addPicture (*this, {}, "shadow-image-list");
    shadow->setBounds (getLocalBounds().reduced (borderWidth));
    shadow->toBack(); // it is solid, and would darken the picture
}

void CategoryImageListButton::addBorder()
{
    delete border;
    border = addPicture (*this, "TempImageComp", "ImageListBorder");
    border->setBounds (getLocalBounds());
}
