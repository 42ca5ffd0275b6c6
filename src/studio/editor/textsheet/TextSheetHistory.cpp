#include "studio/editor/textsheet/TextSheetHistory.h"

namespace
{
auto getLettering (const KelvaneTextDesign& design)
{
    const auto& place = design.placement;
    return std::tie (design.text, design.fontName, design.style, design.alignment, design.letterSpacing, place.center.x,
                     place.center.y, place.scale.x, place.scale.y, place.orientation);
}

StringPairArray getStencil (const KelvaneTextDesign& design)
{
    PropertySet set;
    design.textSheet.writeProperties (set);
    return set.getAllProperties();
}
} // namespace

void TextSheetHistory::reset (const KelvaneTextDesign& design)
{
    states = { design };
    index = 0;
}

void TextSheetHistory::push (const KelvaneTextDesign& design)
{
    const auto& present = states[(size_t) index];

    if (getLettering (design) == getLettering (present) && getStencil (design) == getStencil (present))
        return;

    states.resize ((size_t) index + 1);
    states.push_back (design);

    if (states.size() > maximumStates)
        states.pop_front();

    index = (int) states.size() - 1;
}
