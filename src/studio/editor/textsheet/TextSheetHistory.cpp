#include "studio/editor/textsheet/TextSheetHistory.h"

#include "framework/core/SettingsFields.h"

namespace
{
bool areSame (const KelvaneTextDesign& a, const KelvaneTextDesign& b)
{
    const auto getPlace = [] (const SxPlacement& place)
    { return std::tie (place.center.x, place.center.y, place.scale.x, place.scale.y, place.orientation); };

    return a.text == b.text && getPlace (a.placement) == getPlace (b.placement) && a.textSheet.equals (b.textSheet)
           && haveSameFields (a, b,
                              [] (auto& lettering, const auto& visit)
                              { KelvaneTextDesign::visitFields (lettering, visit, {}); });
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

    if (areSame (design, present))
        return;

    states.resize ((size_t) index + 1);
    states.push_back (design);

    if (states.size() > maximumStates)
        states.pop_front();

    index = (int) states.size() - 1;
}
