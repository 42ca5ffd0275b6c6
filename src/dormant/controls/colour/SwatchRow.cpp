#include "dormant/controls/colour/SwatchRow.h"

#include "dormant/controls/RowParts.h"

SwatchRow::SwatchRow (const String& captionName, const String& caption, int rightMargin, std::vector<int> lefts,
                      int width)
    : packedLefts (std::move (lefts))
    , packedWidth (width)
{
    setRelativeBounds (*this, "0, 0, left + parent.width - " + String (rightMargin) + ", top + 50");
    addRowCaption (*this, captionName, caption);
}

void SwatchRow::resized()
{
    constexpr int top = 25, side = 23;

    if (getWidth() == 0)
        return;

    const auto step = (getWidth() - packedWidth) / ((int) packedLefts.size() - 1);

    for (size_t i = 0; i < swatches.size(); ++i)
        swatches[i]->setBounds (packedLefts[i] + (int) i * step, top, side, side);
}
