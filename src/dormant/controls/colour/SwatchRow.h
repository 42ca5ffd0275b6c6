#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

/** A caption above a line of small swatches, which spread over the row's width. */
class SwatchRow : public SxComponent, public Button::Listener
{
public:
    void resized() override;

    SxControlChangedCallback* owner = nullptr; /**< not owned */
    std::vector<Button*> swatches;             /**< children, left to right */

protected:
    /** @param packedLefts  where the swatches stand in a row of packedWidth; more width widens the gaps evenly */
    SwatchRow (const String& captionName, const String& caption, int rightMargin, std::vector<int> packedLefts,
               int packedWidth);

private:
    const std::vector<int> packedLefts;
    const int packedWidth;
};
