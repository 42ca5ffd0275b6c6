#include "framework/presets/RowImageList.h"

#include "framework/presets/GenericImageList.h"
#include "framework/widgets/base/RelativeBounds.h"

void addRowImageList (Component& row, GenericImageList& list, const ImageListSource& source, const String& title,
                      const String& topLeft)
{
    row.addAndMakeVisible (list);
    list.popOut = true;
    list.title = title;
    list.columnCount = 3;

    if (source.data == nullptr)
    {
        list.setItemSource (source.group, {});
    }
    else
    {
        list.itemNames = source.names;
        list.itemCount = source.names.size();
        list.itemData = source.data;
        list.itemSizes = source.sizes;
    }

    list.setSize (50, 50);
    list.refreshItems();
    setRelativeBounds (list, topLeft + ", left + 50, top + 50");
}
