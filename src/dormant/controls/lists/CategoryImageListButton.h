#pragma once

#include "framework/widgets/base/SxComponent.h"

class SxImageButton;

/** The closed face of a list of pictures in categories: the first picture of the first category in a frame. Give it its
    size first. */
class CategoryImageListButton : public SxComponent, public Button::Listener
{
public:
    /** Each with its title and its group of the content pack. */
    using Categories = std::vector<std::pair<String, String>>;

    // An empty list changes nothing.
    virtual void setCategories (Categories);
    virtual void buildFromCategories (Categories);
    virtual void showFirstPicture (Categories);

    /** A null image changes nothing. */
    virtual void setPicture (const Image&);
    virtual void rebuildImageButton();
    virtual void addShadow();
    virtual void addBorder();

    void buttonClicked (Button*) override {}

    SxImageButton* imageButton = nullptr; /**< child, once it is built */

private:
    Component *shadow = nullptr, *border = nullptr; /**< children */
};
