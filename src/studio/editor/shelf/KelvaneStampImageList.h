#pragma once

#include "framework/presets/GenericImageList.h"
#include "studio/editor/shelf/StampThumbnails.h"

/** The shapes of one category of the catalogue. A category can be long, so only what is scrolled into view gets its
    picture; until then it is black. */
class KelvaneStampImageList : public GenericImageList
{
public:
    KelvaneStampImageList();
    ~KelvaneStampImageList() override;

    /** A group of the content pack. The owner then builds the list with refreshItems. */
    void setCategory (const String& groupName);

    /** By which a design knows the shape: "category/name", and the name alone for the "Essentials". */
    String getAssetPath (int index) const { return stampAssetPath (source, itemNames[index]); }

    Image getItemImage (int index) override;
    void refreshItems() override;
    void timerCallback (int timerId) override;

private:
    static String stampAssetPath (const String& category, const String& name);
    void setItemThumbnail (int index, const Image&);
    void takeThumbnail();
    void requestNextThumbnail();

    StampThumbnails thumbnails;
    int generation = 0;           // grows with every category
    std::vector<bool> requested;  // items whose picture is shown or on its way
    std::map<String, Image> made; // by asset path
};
