#pragma once

class GenericImageList;

/** Told when the user chose an item of a picture list. */
class GenericImageListCallback
{
public:
    virtual ~GenericImageListCallback() = default;

    virtual void imageListItemSelected (GenericImageList*, int index) {}
};
