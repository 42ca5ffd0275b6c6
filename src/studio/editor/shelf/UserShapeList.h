#pragma once

#include "framework/presets/GenericImageList.h"
#include "studio/editor/usershapes/UserShapeEntry.h"

/** The user's own shapes, and before them a tile that imports another one. */
class UserShapeList : public GenericImageList
{
public:
    UserShapeList();

    /** The owner then builds the list with refreshItems. */
    void setShapes (const std::vector<UserShapeEntry>&);

    /** Null for the tile. */
    const UserShapeEntry* getShape (int item) const;
    int findShape (const String& name) const;
    bool isEmpty() const { return shapes.empty(); }

    Image getItemImage (int index) override;

private:
    std::vector<UserShapeEntry> shapes;
    const Image importTile;
};
