#pragma once

#include "dormant/controls/sliders/SliderRow.h"
#include "framework/presets/GenericImageList.h"
#include "framework/presets/RowImageList.h"

/** A slider with a button at its right end that opens a list of pictures: a strength and a texture. Choices reach the
    callback of imageList. The arguments fullWindow, modal and modalBounds of these rows are those of GenericImageList.
 */
class ImageListSliderRow : public SliderRow
{
public:
    /** Tells nobody. */
    virtual void selectItemByName (const String&);

    void updateComponent() override;

    // Children; null in rows that stay a bare slider when they get no caption.
    GenericImageList* imageList = nullptr;
    Label* captionLabel = nullptr;

protected:
    using SliderRow::SliderRow;

    /** The row with its caption above the slider, and the list at the right end. */
    void layOutWithList (const String& caption, GenericImageList*, const ImageListSource&, const String& title);

    /** The list gets the row's name. */
    void addList (GenericImageList*, const ImageListSource&, const String& title, const String& topLeft);

    static GenericImageList* withDecoration (GenericImageList*, bool showNumbers, bool showSelectionFrame);
};
