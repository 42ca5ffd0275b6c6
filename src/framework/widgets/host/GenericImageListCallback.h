#pragma once

namespace juce
{
class Component;
}

/** Told when the user chose an item of a picture list (a GenericImageList). */
class GenericImageListCallback
{
public:
    virtual ~GenericImageListCallback() = default;

    virtual void imageListItemSelected (juce::Component* list, int index) {}
};
